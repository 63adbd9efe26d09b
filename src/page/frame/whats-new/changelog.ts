/**
 * Reads the project's change log, in which every release is an entry like this:
 *
 *     ## 1.2.0 (24.12.2026): A headline
 *
 *     - Neu: What there is now, with **bold**, *slanted* and `code`
 *       More about it.
 *       - A point
 */
import type { ChangelogChange, ChangelogRelease } from '../../facades/guides';
import { html, type Markup } from '../../ui/markup/markup';

const KINDS: Readonly<Record<string, ChangelogChange['kind']>> = {
  Neu: 'new',
  Besser: 'improved',
  Behoben: 'fixed',
  Sicherheit: 'security',
};

function markedUp(text: string): Markup {
  const parts = text.split(/(\*\*.+?\*\*|\*.+?\*|`.+?`)/).map((part, index) => {
    const isMarked = index % 2 === 1;
    if (!isMarked) return html`${part}`;
    if (part.startsWith('**')) return html`<b>${part.slice(2, -2)}</b>`;
    const inner = part.slice(1, -1);
    return part.startsWith('*') ? html`<i>${inner}</i>` : html`<code>${inner}</code>`;
  });
  return html`${parts}`;
}

function readChange(text: string): ChangelogChange {
  const [head = '', ...lines] = text.trim().split(/\r?\n\s*/);
  const [, kind = '', title = head] = head.match(/^(\w+): (.+)/) ?? [];
  const detail = lines.filter((line) => !line.startsWith('- ')).join(' ');
  return {
    kind: KINDS[kind] ?? 'new',
    title: markedUp(title),
    detail: detail && markedUp(detail),
    sub: lines.filter((line) => line.startsWith('- ')).map((point) => markedUp(point.slice(2))),
  };
}

/** The releases, as they stand there: the newest first. */
export function readChangelog(text: string): ChangelogRelease[] {
  const [, ...releases] = text.split(/^## /m);
  return releases.map((release) => {
    const [head = '', ...changes] = release.split(/^- /m);
    const [, version = '', date = '', headline = ''] = head.match(/^(\S+)(?: \((.+?)\))?: (.+)/) ?? [];
    return { version, headline, date, changes: changes.map(readChange) };
  });
}
