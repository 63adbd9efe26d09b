/** Reads the texts out of a template of markup, as the page will show them. */

/** These show in other ways, and are translated too. */
const ATTRIBUTE = /\b(?:title|placeholder|aria-label|data-tip|data-tooltip)="([^"]*)"/g;
/** A piece of markup may be no more than what an element gets. */
const ATTRIBUTES = /^\s*(?:[\w-]+="|(?:checked|disabled|selected|hidden)\s*$)/;
/** What is inside these is never translated by itself: names, codes, and choices, whose texts go through `t`. */
const UNTOUCHED = /^(?:script|style|textarea|select|code|pre|svg)$/;
const EMPTY = /^(?:input|img|br|hr|meta|link|source|path|circle|rect|line|polygon|polyline|i)$/;
const ENTITIES: Readonly<Record<string, string>> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&nbsp;': ' ',
  '&quot;': '"',
};

const decode = (text: string) => text.replace(/&\w+;/g, (entity) => ENTITIES[entity] ?? entity);

/** Numbers the placeholders anew; a text of nothing else is none. */
function keyOf(text: string): string | undefined {
  let count = 0;
  const key = decode(text).replace(/\uE000/g, () => `{${count++}}`);
  return /[A-Za-zÄÖÜäöüß]{2}/.test(key.replace(/\{\d+\}/g, '')) ? key : undefined;
}

/** `areMarkup` says of each value between the pieces whether it is markup, at which the text around it ends. */
export function markupTexts(pieces: readonly string[], areMarkup: readonly boolean[]): string[] {
  const markup = pieces
    .map((piece, index) => piece + (index < areMarkup.length ? (areMarkup[index] ? '\uE001' : '\uE000') : ''))
    .join('');
  const texts: (string | undefined)[] = [];
  const open: { tag: string; isUntouched: boolean }[] = [];
  for (const part of markup.split(/(<[^>]*>)/)) {
    const isUntouched = open.some((element) => element.isUntouched);
    const [, closes, tag = ''] = /^<(\/?)([a-z][\w-]*)/i.exec(part) ?? [];
    if (!tag) {
      if (ATTRIBUTES.test(part)) continue;
      if (!isUntouched) texts.push(...part.split('\uE001').map(keyOf));
      continue;
    }
    if (closes) {
      const place = open.findLastIndex((element) => element.tag === tag);
      if (place >= 0) open.splice(place);
      continue;
    }
    const isNamed = /\bno-i18n\b/.test(part);
    for (const [attribute, text = ''] of part.matchAll(ATTRIBUTE)) {
      if (!(isNamed || isUntouched) || attribute.startsWith('placeholder')) texts.push(keyOf(text));
    }
    if (!EMPTY.test(tag) && !part.endsWith('/>')) {
      open.push({ tag, isUntouched: isNamed || UNTOUCHED.test(tag) });
    }
  }
  return texts.filter((text) => text !== undefined);
}
