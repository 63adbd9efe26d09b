/** The user's year in music, and the page by which it is shown to others. */

import { randomBytes } from 'node:crypto';
import { html } from '../../../../src/page/ui/markup/markup';
import type { Account } from '../../accounts';
import { textContent } from '../../content';
import { yearOf } from '../../people/year';
import { openRoutes, Refusal, routes } from '../../routing';
import { keep, type World } from '../../world';

/** What is shared, by the codes in the links. */
const shares = keep((_: World) => new Map<string, { account: Account; year: number }>());

const pathOf = (code: string) => `/wrapped/${code}`;

/**
 * Compares accounts by identity and scans the shares of all accounts in this world. The share
 * route asks here before it adds a code, so an account has at most one link for a year.
 */
function sharedPath(world: World, account: Account, year: number): string | undefined {
  for (const [code, share] of shares(world)) {
    if (share.account === account && share.year === year) return pathOf(code);
  }
  return undefined;
}

export const yearReviewRoutes = [
  ...routes({
    'GET /api/wrapped': ({ world, account, query }) => {
      // A missing year, 0 or text that is no number gives 0 or NaN, and so falls back to the
      // current year.
      const year = Number(query.get('year')) || new Date().getFullYear();
      return {
        wrapped: { ...yearOf(world, account, year), share_url: sharedPath(world, account, year) ?? null },
      };
    },

    'POST /api/wrapped/share': ({ world, account, body }) => {
      const year = body.number('year');
      const known = sharedPath(world, account, year);
      if (known) return { path: known };
      // Six random bytes make eight base64url characters, which need no escaping in a path.
      const code = randomBytes(6).toString('base64url');
      shares(world).set(code, { account, year });
      return { path: pathOf(code) };
    },

    /** Ends the links of all years. */
    'POST /api/wrapped/unshare': ({ world, account }) => {
      // A Map may lose entries while it is iterated: the loop still reaches the ones that remain.
      for (const [code, share] of shares(world)) if (share.account === account) shares(world).delete(code);
      return {};
    },
  }),

  ...openRoutes({
    'GET /wrapped/:code': ({ world, params }) => {
      const share = shares(world).get(params.code);
      if (!share) throw new Refusal('Diesen Rückblick gibt es nicht mehr', 404);
      // The share holds just the account and year, so the figures are asked for anew whenever the
      // page is opened.
      const { name, year, minutes, plays, top_artists } = yearOf(world, share.account, share.year);
      return textContent(
        html`<!doctype html><html lang="de"><meta charset="utf-8"><title>${name} · ${year}</title>
<h1>${name} · ${year}</h1><p>${minutes} Minuten Musik, ${plays} Songs</p>
<ol>${top_artists.map(({ artist }) => html`<li>${artist}</li>`)}</ol></html>`.text,
        'text/html',
      );
    },
  }),
];
