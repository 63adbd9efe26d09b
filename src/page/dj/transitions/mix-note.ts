/** What the Smart-DJ knows and has done, in a line below its settings. */
import { stripExt } from '../../../shared/track-name';
import { state } from '../../core/page';
import { isolated, joinFacts, t, tf } from '../../core/text';
import type { LastMix, MixAnalysis, MixTechnique } from '../../facades/dj';
import { html, type Markup } from '../../ui/markup/markup';
import { knownTracks } from '../analysis/known-tracks';
import { settings } from './transition-settings';
import { engine } from './transition-state';

/** In milliseconds. */
const ORDER_IS_NEWS = 15 * 60_000;

const TECHNIQUES: Readonly<Record<MixTechnique, string>> = {
  blend: 'EQ-Blend',
  introOver: 'Intro drunter',
  outroUnder: 'Nahtlos',
  cut: 'Cut auf der Eins',
  echo: 'Echo-Out',
  build: 'Build & Drop',
  brake: 'Bremse',
  fade: 'Weicher Mix',
};
const STYLES: Readonly<Record<string, string>> = {
  hard: 'Hardstyle/Techno',
  edm: 'EDM/House',
  hiphop: 'Hip-Hop',
  pop: 'Pop/Rock',
  chill: 'Chill',
};

function songFacts({ bpm, key, style, energy }: MixAnalysis): string {
  return joinFacts(
    tf('jetzt: {0} BPM', bpm ? Math.round(bpm) : '?'),
    key && tf('Tonart {0}', key),
    style && Object.hasOwn(STYLES, style) && t(STYLES[style] ?? ''),
    Number.isFinite(energy) && tf('Energie {0} %', Math.round(energy * 100)),
  );
}

function techniqueOf({ tech, harmonic }: LastMix): string {
  if (!tech) return t('weich');
  return t(tech === 'blend' && harmonic ? 'Harmonischer EQ-Blend' : TECHNIQUES[tech]);
}

function mixText(mix: LastMix): string {
  const technique = techniqueOf(mix);
  const reason = mix.reason && mix.reason !== technique ? ` – ${isolated(mix.reason)}` : '';
  return `${tf('letzter Mix: {0}', technique)}${reason}${mix.mash > 0 ? ' + Mashup' : ''}`;
}

function ratingOf({ smart, bucket, thumb }: LastMix): Markup | false {
  if (!smart || !bucket) return false;
  if (thumb) return html` <span>${thumb > 0 ? t('👍 bewertet') : t('👎 bewertet')}</span>`;
  return html` <span class="tc-thumbs">
    <button type="button" class="chip" data-click="rate 1" title="${t('Guter Übergang')}">👍</button>
    <button type="button" class="chip" data-click="rate -1" title="${t('Schlechter Übergang – Smart-DJ macht es beim nächsten Mal anders')}">👎</button>
  </span>`;
}

function lessons(): string | false {
  const { n = 0 } = engine.learn ?? {};
  if (n <= 0) return false;
  return n === 1 ? t('Smart-DJ lernt aus 1 Bewertung') : tf('Smart-DJ lernt aus {0} Bewertungen', n);
}

function lastOrder(): string | false {
  const { lastOrder: move } = engine;
  if (!move || Date.now() - move.at >= ORDER_IS_NEWS) return false;
  return tf('zuletzt vorgezogen: „{0}“ ({1})', stripExt(move.pulled), move.reason);
}

/** The line in parts, of which each can be drawn anew without the others. */
export function noteParts(): (Markup | false)[] {
  if (settings.mode !== 'smart') {
    return [
      html`<span>${t('Gilt für Bibliothek & Playlisten. Nicht bei Radio, Jam, Mithören und „Titel wiederholen“.')}</span>`,
    ];
  }
  const { currentTrackName: name } = state;
  const { lastMix: mix } = engine;
  const song = name && knownTracks().get(name);
  const known = joinFacts(tf('{0} Songs analysiert', knownTracks().size), song && songFacts(song));
  const others = joinFacts(
    lessons(),
    lastOrder(),
    t('Nicht bei Radio, Jam, Mithören und „Titel wiederholen“.'),
  );
  return [
    html`<span>${known} · </span>`,
    mix && html`<span>${mixText(mix)}${ratingOf(mix)} · </span>`,
    html`<span>${others}</span>`,
  ].map((part) => part ?? false);
}
