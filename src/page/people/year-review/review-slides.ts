/** What the slides of the year's review say. */
import { grouped, joinFacts, pageLanguage, t, tf, withDecimalMark } from '../../core/text';
import { noteIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import type { YearReview } from './review-record';

type Review = Partial<YearReview>;

const numberOf = (value: unknown): number => Math.round(Number(value) || 0);
const listOf = <Entry>(list: readonly Entry[] | undefined): readonly Entry[] =>
  Array.isArray(list) ? list.filter((entry) => entry instanceof Object) : [];

const kicker = (text: string) => html`<p class="yr-kicker">${text}</p>`;

/** Its digits come one after the other; as large as fits. */
const figure = (text: string) =>
  html`<p class="yr-figure no-i18n" style="--length:${Math.max(3, text.length)}" aria-label="${text}">${[
    ...text,
  ].map((digit, index) => html`<span aria-hidden="true" style="--at:${index}">${digit}</span>`)}</p>`;

/** How a slide looks behind its text: see the style sheet. */
type Scene = 'disc' | 'rings' | 'plain' | 'halo' | 'rays' | 'confetti';

const scenes: Readonly<Record<Scene, Markup>> = {
  disc: html`<i class="yr-disc"></i>`,
  rings: html`<i class="yr-ring"></i><i class="yr-ring"></i><i class="yr-ring"></i>`,
  plain: html``,
  halo: html`<i class="yr-orbit"></i><i class="yr-orbit"></i>`,
  rays: html`<i class="yr-rays"></i>`,
  confetti: html`${Array.from({ length: 26 }, (_, index) => html`<i class="yr-confetti" style="--at:${index}"></i>`)}`,
};

const slide = (name: string, scene: Scene, content: Markup): Markup =>
  html`<section class="yr-slide ${name}"><div class="yr-scene" aria-hidden="true">${scenes[scene]}</div><div class="yr-text">${content}</div></section>`;

function opening({ year, partial, name }: Review): Markup {
  return slide(
    'opening',
    'disc',
    html`${kicker(joinFacts(`Kavoron Wrapped ${year ?? ''}`.trim(), partial && t('bisher')))}
      <h2 class="yr-title huge no-i18n">${tf('Hey {0}!', name ?? '')}</h2>
      <p>${t('Hier ist dein Jahr in Musik. Tippe rechts für weiter.')}</p>`,
  );
}

const nothing = () =>
  slide(
    'nothing',
    'rings',
    html`<h2 class="yr-title">${t('Noch keine Musik gehört')}</h2>
      <p>${t('Hör ein paar Songs bis zum Ende – dann füllt sich dein Rückblick.')}</p>`,
  );

const time = ({ minutes, hours, days_equiv, plays, unique_artists }: Review) =>
  slide(
    'time',
    'rings',
    html`${kicker(t('Hörzeit'))}${figure(grouped(numberOf(minutes)))}
      <p class="yr-lead"><b>${t('Minuten Musik')}</b></p>
      <p>${tf('Das sind {0} Stunden – oder {1} Tage am Stück.', numberOf(hours), withDecimalMark(String(days_equiv ?? 0)))}</p>
      <p class="yr-note">${tf('{0} Songs von {1} Interpreten', numberOf(plays), numberOf(unique_artists))}</p>`,
  );

const heard = (plays: number) => tf('{0}× gehört', plays ?? 0);

function artists(list: YearReview['top_artists']): Markup {
  const [first] = list;
  const most = Math.max(1, ...list.map(({ plays }) => numberOf(plays)));
  return slide(
    'artists',
    'plain',
    html`${kicker(t('Deine Top-Interpreten'))}
      <h2 class="yr-title no-i18n">${first?.artist}</h2>
      <p>${tf('{0}× gehört – {1} Minuten', first?.plays ?? 0, numberOf(first?.minutes))}</p>
      <ol class="yr-list">${list.map(
        (
          { artist, plays },
          index,
        ) => html`<li class="yr-share" style="--at:${index};--share:${numberOf(plays) / most}">
          <b class="yr-place">${index + 1}</b><span class="cut no-i18n">${artist}</span><small>${heard(plays)}</small></li>`,
      )}</ol>`,
  );
}

const songs = ({ top_tracks }: Review) =>
  slide(
    'songs',
    'plain',
    html`${kicker(t('Deine Top-Songs'))}
      <ol class="yr-list yr-songs">${listOf(top_tracks).map(
        (
          { title, artist, plays },
          index,
        ) => html`<li style="--at:${index}"><b class="yr-place">${index + 1}</b>
          <span class="cover" data-song="${artist ? `${artist} - ${title}` : title}">${noteIcon}</span>
          <span class="row-text"><b class="row-title no-i18n">${title}</b><small class="row-sub no-i18n">${joinFacts(artist, heard(plays))}</small></span></li>`,
      )}</ol>`,
  );

const type = ({ persona }: Review) =>
  slide(
    'type',
    'halo',
    html`${kicker(t('Dein Hör-Typ'))}<p class="yr-icon">${persona?.icon}</p>
      <h2 class="yr-title">${persona?.title && t(persona.title)}</h2><p>${persona?.text && t(persona.text)}</p>`,
  );

const monthName = (month: number, length: 'long' | 'narrow', language = pageLanguage()) =>
  new Date(2024, month).toLocaleDateString(language, { month: length });

function chart(months: readonly number[] | undefined): Markup {
  const minutes = Array.from({ length: 12 }, (_, month) => numberOf(months?.[month]));
  const most = Math.max(1, ...minutes);
  return html`<div class="yr-chart">${minutes.map(
    (value, month) =>
      html`<div class="${value === most && 'best'}" style="--at:${month};--share:${Math.max(0.02, value / most)}"><i></i><small class="no-i18n">${monthName(month, 'narrow')}</small></div>`,
  )}</div>`;
}

const month = ({ top_month, top_month_minutes, months }: Review) =>
  slide(
    'month',
    'plain',
    html`${kicker(t('Dein Lieblingsmonat'))}<h2 class="yr-title huge">${top_month && t(top_month)}</h2>
      <p>${tf('{0} Minuten Musik', numberOf(top_month_minutes))}</p>${chart(months)}`,
  );

/** The server names the day in German, such as "14. Januar"; any other text stays as it is. */
function dayText(date: string): string {
  const [, day, name] = /^(\d+)\. (\p{L}+)$/u.exec(date) ?? [];
  const month = Array.from({ length: 12 }, (_, month) => monthName(month, 'long', 'de')).indexOf(name ?? '');
  if (month < 0) return date;
  return new Date(2024, month, Number(day)).toLocaleDateString(pageLanguage(), {
    day: 'numeric',
    month: 'long',
  });
}

const streak = ({ streak_days, active_days, top_day, first_track }: Review) =>
  slide(
    'streak',
    'rays',
    html`${kicker(t('Dranbleiben'))}${figure(String(streak_days ?? 0))}
      <p class="yr-lead"><b>${t('Tage am Stück Musik')}</b></p>
      <p>${tf('An {0} Tagen hast du Kavoron gehört.', active_days ?? 0)}</p>
      ${top_day && html`<p>${tf('Dein Rekordtag: {0} mit {1} Minuten.', dayText(top_day.date), top_day.minutes)}</p>`}
      ${first_track && html`<p class="yr-note">${t('Dein erster Song des Jahres')}: <b class="no-i18n"><bdi>${first_track.title}</bdi></b></p>`}`,
  );

const COUNTS = {
  quests: 'Quests erledigt',
  downloads: 'neue Songs',
  onair_minutes: 'Minuten On Air',
  friends: 'Freunde',
  chat_messages: 'Nachrichten',
  uploads: 'eigene Songs',
} as const;

const summary = (review: Review) =>
  slide(
    'summary',
    'plain',
    html`${kicker(t('Und sonst so'))}<h2 class="yr-title huge">${tf('Level {0}', review.level ?? 0)}</h2>
      <dl class="yr-tiles">${Object.entries(COUNTS).map(
        ([key, label], index) =>
          html`<div style="--at:${index}"><dd>${grouped(numberOf(review[key as keyof typeof COUNTS]))}</dd><dt>${t(label)}</dt></div>`,
      )}</dl>`,
  );

const closing = ({ rank_pct: rank }: Review) =>
  slide(
    'closing',
    'confetti',
    html`${kicker(t('Zum Schluss'))}
      ${
        rank && rank > 0
          ? html`<p class="yr-lead">${t('Top')}</p>${figure(`${rank}%`)}<p class="yr-lead"><b>${t('der Hörer auf diesem Kavoron-Server')}</b></p>`
          : html`<h2 class="yr-title huge">${t('Danke fürs Hören!')}</h2>`
      }
      <p>${t('Teil deinen Rückblick mit Freunden – der Link zeigt nur diese Zusammenfassung.')}</p>`,
  );

export function slidesOf(review: Review): Markup[] {
  const favourites = listOf(review.top_artists);
  const music = [
    time(review),
    ...(favourites.length > 0 ? [artists(favourites)] : []),
    ...[songs, type, month, streak].map((part) => part(review)),
  ];
  return [
    opening(review),
    ...(numberOf(review.plays) > 0 ? music : [nothing()]),
    summary(review),
    closing(review),
  ];
}
