import { afterAll, expect, it } from 'vitest';
import { LAMPS, openLamp } from './lamps';
import { launch, playFirstSong } from './launch';

const ARTNET_PORT = 6454;
/** In an Art-Net packet, of a moving head at the first address. */
const [PAN, DIMMER] = [18, 20];

const { page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await page('main');
const manual = () => main.evaluate(() => ({ ...window.KavoronLicht?.manual }));

it('leads from nothing to the first moving light', async () => {
  const packets = await openLamp(ARTNET_PORT);
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'Lichtshow' }).click();
  await main.getByRole('switch', { name: 'Lichtshow einschalten' }).click();

  // Drawing the room in 3D takes the other tests' time.
  await main.getByRole('button', { name: 'Grundriss' }).click();

  const next = main.locator('#liSteps .next');
  await next.click();
  await main.getByRole('button', { name: 'Moving Head Wash' }).click();
  await main.getByRole('button', { name: 'Hinzufügen', exact: true }).click();
  await expect.poll(() => next.textContent()).toContain('DMX-Adapter verbinden');
  await next.click();
  await main.getByRole('button', { name: 'Art-Net' }).click();
  await main.getByRole('textbox', { name: 'IP-Adresse des Knotens' }).fill(LAMPS);
  await main.keyboard.press('Enter');
  await expect.poll(() => next.textContent()).toContain('Show starten');
  await next.click();
  await main.getByRole('button', { name: 'Lichtshow starten' }).dblclick();
  await main.locator('#liSteps').waitFor({ state: 'hidden' });
  await main.getByRole('button', { name: 'Probelauf' }).click();
  await expect.poll(() => packets.at(-1)?.[DIMMER]).toBeGreaterThan(20);
  await expect.poll(() => new Set(packets.map((packet) => packet[PAN])).size).toBeGreaterThan(5);

  // A look at how they are connected doesn't make them blink.
  await main.getByRole('button', { name: 'Verbindung' }).click();
  const before = packets.length;
  await main.getByRole('button', { name: 'Art-Net (Netzwerk)' }).dblclick();
  await expect.poll(() => packets.length).toBeGreaterThan(before + 10);
  expect(
    packets.slice(before).filter((packet) => packet.subarray(PAN).every((value) => value === 0)),
  ).toEqual([]);
  await main.getByRole('button', { name: 'Show', exact: true }).click();
});

it('plays the light by the keyboard, and lets go of it', async () => {
  await main.keyboard.down('f');
  expect(await manual()).toMatchObject({ flash: true });
  await main.evaluate(() => window.dispatchEvent(new Event('blur')));
  expect(await manual()).toMatchObject({ flash: false });
  await main.keyboard.up('f');

  // Before the first strobe the user hears of epilepsy.
  await main.keyboard.press('s');
  await main.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  await main.getByRole('checkbox', { name: 'Stroboskop erlauben', checked: true }).waitFor();
  await main.keyboard.down('s');
  expect(await manual()).toMatchObject({ strobe: true });
  await main.keyboard.up('s');

  await main.keyboard.press('2');
  expect(await manual()).toMatchObject({ fx: 'police' });
  await main.getByRole('button', { name: 'Blaulicht' }).click();
  expect(await manual()).toMatchObject({ fx: null });

  // What is written into a field isn't played.
  await main.getByRole('button', { name: 'Verbindung' }).click();
  await main.getByRole('textbox', { name: 'IP-Adresse des Knotens' }).press('b');
  expect(await manual()).toMatchObject({ blackout: false });
});

it('puts a cue on the map of the song that plays, and plays from there', async () => {
  await main.keyboard.press('Escape');
  await main.locator('#liOv').waitFor({ state: 'hidden' });
  await main.keyboard.press('Escape');
  await playFirstSong(main);
  await main.evaluate(() => window.KavoronLicht?.openStudio());
  await main.evaluate(() => window.KavoronLichtUI?._set('show', 'top'));
  await main.locator('#liMapL', { hasText: 'Takt' }).waitFor();
  // It moves the bars a little, and cues that are there stay where they were.
  const analysis = () =>
    main.evaluate(() => window.KavoronMixAnalyzer?.get(window.KavoronLicht?.music.track ?? '')?.src);
  await expect.poll(analysis).toBe('server');
  const strip = main.locator('#liMap');
  const cues = () =>
    main.evaluate(() =>
      window.KavoronLicht?.getCues(window.KavoronLicht.music.track).map(({ type }) => type),
    );
  await strip.click({ position: { x: 180, y: 30 } });
  await main.getByRole('button', { name: 'Drop hier' }).click();
  await strip.click({ position: { x: 180, y: 30 } });
  await main.locator('.li-cue-colors button').first().click();
  expect(await cues()).toEqual(['drop', 'color']);
  // On the strip the later one covers the other.
  await strip.click({ position: { x: 182, y: 30 } });
  await main.getByRole('button', { name: 'Cue löschen: Farbe ab hier' }).click();
  expect(await cues()).toEqual(['drop']);
  await strip.click({ position: { x: 182, y: 30 } });
  await main.getByRole('button', { name: 'Cue löschen: Drop hier' }).click();
  expect(await cues()).toEqual([]);

  const { width = 0 } = (await strip.boundingBox()) ?? {};
  await strip.click({ position: { x: width / 2, y: 30 } });
  const middle = await main.evaluate(() => {
    const map = window.KavoronLicht?.songMap();
    return map ? map.off + ((map.beats / 2 - 8) * 60) / map.bpm : Number.NaN;
  });
  await main.getByRole('button', { name: 'Kurz davor abspielen' }).click();
  const position = async () => {
    const [minutes = 0, seconds = 0] = ((await main.locator('#dtbTimeCurrent').textContent()) ?? '')
      .split(':')
      .map(Number);
    return 60 * minutes + seconds;
  };
  await expect.poll(position).toBeGreaterThanOrEqual(Math.floor(middle));
  expect(await position()).toBeLessThan(middle + 20);
});
