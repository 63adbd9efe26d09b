import { afterAll, beforeAll, expect, it } from 'vitest';
import { launch } from './launch';

type Main = Awaited<ReturnType<Awaited<ReturnType<typeof launch>>['page']>>;
let main: Main;

/** A spotlight with three channels, then a moving head whose channels begin with pan, tilt, brightness and shutter. */
const [TURN, TILT, BRIGHTNESS] = [3, 4, 5];
const sent = () => main.evaluate(() => [...(window.KavoronLicht?.frame.slice(0, 7) ?? [])]);
const brightness = async () => (await sent())[BRIGHTNESS];
const head = () => main.evaluate(() => window.KavoronLicht?.cfg.fixtures[1]);
const zone = async () => (await head())?.zones?.[0];

/** Where a place in the room, in metres from its middle, lies in the window. */
async function onPlan(x: number, y: number): Promise<[x: number, y: number]> {
  const {
    x: left,
    y: top,
    width,
    height,
  } = (await main.locator('#liTop').boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const scale = Math.min((width - 120) / 6, (height - 120) / 5);
  return [left + width / 2 + x * scale, top + height / 2 + y * scale];
}

beforeAll(async () => {
  const { page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
  main = await page('main');
  await main.evaluate(async () => {
    const lights = window.KavoronLicht;
    const [lamp, wash] = ['gen:par-rgb', 'gen:mh-wash'].map((id) =>
      lights?.GEN.find((each) => each.id === id),
    );
    if (!lights || !lamp || !wash) throw new Error('There is no light show');
    await lights.setEnabled(true);
    lights.addFixture(lamp, 0, 1);
    const [moving] = lights.addFixture(wash, 0, 1);
    if (!moving) throw new Error('There is no moving head');
    Object.assign(moving, { pos: { x: 0, y: 0, z: 2.6 }, zoneOn: true, panC: 0.5, tiltC: 0.4 });
    await lights.openStudio();
  });
});

it('moves a fixture by the pointer and by the keyboard, and not by choosing it', async () => {
  await main.getByRole('button', { name: 'Raum', exact: true }).click();
  await main.mouse.move(...(await onPlan(0.1, 0.1)));
  await main.mouse.down();
  await main.mouse.up();
  await main.getByLabel('Befestigung').waitFor();
  expect((await head())?.pos).toEqual({ x: 0, y: 0, z: 2.6 });

  await main.mouse.down();
  await main.mouse.move(...(await onPlan(-1.23, 9)), { steps: 3 });
  await main.mouse.up();
  expect((await head())?.pos).toEqual({ x: -1.2, y: 2.5, z: 2.6 });

  await main.locator('#liTop').press('ArrowRight');
  await main.locator('#liTop').press('ArrowUp');
  expect((await head())?.pos).toEqual({ x: -1.1, y: 2.4, z: 2.6 });

  // It stays within a room that becomes smaller.
  const width = main.getByLabel('Breite');
  for (const metres of ['2', '6']) {
    await width.fill(metres);
    await width.press('Enter');
  }
  expect((await head())?.pos).toEqual({ x: -1, y: 2.4, z: 2.6 });
});

it('has the real head follow while its zone is drawn, and gives it back to the show', async () => {
  await main.evaluate(() => {
    const moving = window.KavoronLicht?.cfg.fixtures[1];
    if (!moving) return;
    moving.pos = { x: 0, y: 0, z: 2.6 };
    window.KavoronLichtUI?._edit(moving.id);
  });
  const { p = 0, t = 0 } = (await zone()) ?? {};
  const reach = 2.6 * Math.tan(((0.5 - t) * 270 * Math.PI) / 180);
  expect(p).toBe(0.5);
  // The plan has to show the zone before it can be taken.
  const plan = main.locator('#liTop');
  const cursor = async () => {
    await main.mouse.move(...(await onPlan(0, reach)));
    return plan.evaluate(({ style }) => style.cursor);
  };
  await expect.poll(cursor).toBe('grab');
  await main.mouse.down();
  await expect.poll(brightness).toBe(255);
  const before = await sent();
  await main.mouse.move(...(await onPlan(2, 1)), { steps: 3 });
  await expect.poll(async () => (await sent())[TURN]).not.toBe(before[TURN]);
  await main.mouse.up();
  await expect.poll(brightness).toBe(0);
  const aimed = await zone();
  expect(aimed?.p).toBeCloseTo(0.5 + Math.atan2(2, 1) / (3 * Math.PI), 2);
  const shown = ((aimed?.p ?? 0) * 100).toFixed(1).replace('.', ',');
  expect(await main.locator('#zonePO').textContent()).toBe(shown);
});

it('calibrates a head although its channels are tried by hand, and stops however the dialog closes', async () => {
  await main.getByLabel('Kanäle von Hand testen').check();
  await main.evaluate(() => {
    const lights = window.KavoronLicht;
    if (lights) lights.manual.blackout = true;
  });
  await main.getByRole('button', { name: 'Richtung einmessen' }).click();
  await expect.poll(brightness).toBe(255);
  const [tilt, pan] = [(await sent())[TILT], (await sent())[TURN]];
  await main.getByRole('button', { name: 'Zur Wand dahinter' }).click();
  await expect.poll(async () => (await sent())[TILT]).not.toBe(tilt);
  for (let turns = 0; turns < 3; turns++)
    await main.getByRole('button', { name: 'Zur Seite (links)' }).click();
  expect(await head()).toMatchObject({ flipT: true, offP: -90 });

  await main.getByRole('button', { name: 'Schräg in den Raum' }).click();
  await expect.poll(async () => (await sent())[TURN]).not.toBe(pan);
  await main.keyboard.press('Escape');
  await expect.poll(brightness).toBe(0);
  expect(await main.getByLabel('Kanäle von Hand testen').isChecked()).toBe(false);
  await main.getByText('Schwenk -90°').waitFor();
});
