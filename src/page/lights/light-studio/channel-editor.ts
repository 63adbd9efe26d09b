/** A fixture's channels as its manual lists them, each of which can be tried by hand. */
import { t } from '../../core/text';
import type { ChannelType, Fixture, FixtureChannel } from '../../facades/lights';
import type { Action } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { usualChannel } from '../fixtures/general-fixtures';
import { drawPane, endTrials } from './light-studio-window';
import { counts, picks, slides, ticks } from './studio-rows';
import { lights, studio } from './studio-state';

const MOST_HEADS = 64;

const number = (action: string, title: string, value: number, least: number, most: number): Markup =>
  html`<input type="number" class="field" data-change="${action}" title="${t(title)}" min="${least}" max="${most}" value="${value}" />`;

function valueField({ t: type, v, o = 255 }: FixtureChannel, index: number): Markup {
  if (type === 'sh') return number(`open ${index}`, 'Wert für „offen / kein Strobe“', o, 0, 255);
  if (type !== 'x' && type !== 'on') return html`<i></i>`;
  return number(`value ${index}`, 'Wert 0–255', v ?? (type === 'on' ? 255 : 0), 0, 255);
}

function testSlider(index: number): Markup {
  const value = lights().manual.test?.vals[index] ?? 0;
  return html`<span class="li-try">
    <input type="range" class="range" id="try${index}" data-input="try ${index}" min="0" max="255" value="${value}" aria-label="${t('Kanal')} ${index + 1}" />
    <output class="time" id="try${index}O">${value}</output>
  </span>`;
}

function channelRow(channel: FixtureChannel, index: number, hasHeads: boolean): Markup {
  const { t: type, h = 0 } = channel;
  return html`<li class="li-channel">
    <span class="row-number">${index + 1}</span>
    <select class="field" data-change="type ${index}" aria-label="${t('Kanal')} ${index + 1}">${lights().CH_TYPES.map(
      ([key, label]) => html`<option value="${key}" ${key === type && html`selected`}>${t(label)}</option>`,
    )}</select>
    ${hasHeads && number(`head ${index}`, 'Kopf / Segment', h + 1, 1, MOST_HEADS)}
    ${valueField(channel, index)}
    ${studio.testing && testSlider(index)}
  </li>`;
}

export function channelRows(fixture: Fixture): Markup {
  const hasHeads = lights().headCount(fixture) > 1;
  return html`
  <ol class="li-channels ${hasHeads && 'heads'}">${fixture.ch.map((channel, index) => channelRow(channel, index, hasHeads))}</ol>
  <div class="li-pair">
    <button type="button" class="btn secondary" data-click="addChannel">+ ${t('Kanal')}</button>
    <button type="button" class="btn secondary" data-click="removeChannel">− ${t('Kanal')}</button>
  </div>
  <p class="li-note">${t('Stimmt etwas nicht (falsche Farbe, Kopf dreht statt zu leuchten)? Dann passt die Kanal-Reihenfolge nicht zum Gerät – hier anpassen.')}</p>`;
}

export function channelActions(fixture: Fixture): Readonly<Record<string, Action>> {
  const { ch, id } = fixture;
  const { manual, heads, save } = lights();
  const change = (index: number, changes: Partial<FixtureChannel>) => {
    const channel = ch[index];
    if (channel) Object.assign(channel, changes);
  };
  return {
    test: ticks((isOn) => {
      endTrials();
      studio.testing = isOn;
      manual.test = isOn ? { id, vals: Object.fromEntries(ch.map((_, index) => [index, 0])) } : null;
      drawPane();
    }),
    try: slides((value, index) => {
      if (manual.test) manual.test.vals[index] = value;
    }),
    type: picks((type, index) => {
      const h = ch[index]?.h;
      ch[index] = { ...usualChannel(type as ChannelType), ...(h && { h }) };
      drawPane();
    }),
    head: counts((number, index) => {
      if (number > 1) change(index, { h: number - 1 });
      else delete ch[index]?.h;
      // The show makes as many anew as there are now.
      heads.delete(id);
    }),
    value: counts((v, index) => change(index, { v })),
    open: counts((o, index) => change(index, { o })),
    addChannel() {
      ch.push({ t: 'x' });
      if (manual.test) manual.test.vals[ch.length - 1] = 0;
      save();
      drawPane();
    },
    removeChannel() {
      if (ch.length <= 1) return;
      ch.pop();
      // It would go on at an address that may be another fixture's.
      if (manual.test) delete manual.test.vals[ch.length];
      heads.delete(id);
      save();
      drawPane();
    },
  };
}
