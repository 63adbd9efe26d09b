/** The page at /practice: who can sign in, which mails came, and switches that make routes fail. */

import { html, type Markup } from '../../src/page/ui/markup/markup';
import type { Account } from './accounts';
import { redirect, textContent } from './content';
import { type Faults, readFault } from './faults';
import { obs, startObs, stopObs } from './live/obs';
import { phones } from './people/devices';
import { openRoutes, Refusal, type Route } from './routing';
import { authenticatorCode, factorOf } from './second-factor';
import type { World } from './world';

/** What the authenticator app of an account would show, be it still being set up. */
function appCode(account: Account): string {
  // While a new secret is being set up its code is shown, even if an older one is still in force,
  // because that is the code the setup asks for. Without a new secret, accounts with another
  // method or none get an empty string.
  const { method, secret, newSecret } = factorOf(account);
  if (!newSecret && method !== 'totp') return '';
  return `, authenticator app: ${authenticatorCode(newSecret ?? secret)}`;
}

/**
 * Built anew for every request, so codes, mails and faults are those of the moment. One form holds
 * the buttons of all accounts: the pressed button sends its account id, and formaction takes the
 * phone button to its own route. The form that lifts a fault sends nothing but the route, which
 * the handler below takes as a wish to remove it.
 */
const page = (world: World, faults: Faults): Markup => html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Practice server</title>
<style>
  body { max-width: 60rem; margin: 2rem auto; padding: 0 1rem; font: 15px/1.5 system-ui; color-scheme: light dark; }
  form { display: flex; flex-wrap: wrap; gap: 0.5rem; margin: 0.5rem 0; }
  input[type='number'] { width: 7rem; }
</style>
<h1>Practice server</h1>
<p><a href="/">Open the web player</a></p>
<h2>Accounts</h2>
<p>The password is musik, unless an account was registered or changed here.</p>
<form method="post" action="/practice/obs"><ul>${world.accounts.map(
  (account) => html`<li><b>${account.email}</b> ${account.name}${appCode(account)}
    <button name="account" value="${account.id}">${obs(account).stream ? 'Stop OBS' : 'Let OBS send'}</button>
    ${
      phones(account).length > 0 &&
      html`<button name="account" value="${account.id}" formaction="/practice/phone">Let the phone play or pause</button>`
    }</li>`,
)}</ul></form>
<h2>Mails</h2>
<ul>${world.mails.map(({ to, subject, path }) => html`<li>${to}: <a href="${path}">${subject}</a></li>`)}</ul>
<h2>Updates</h2>
<form method="post" action="/updates/offer"><button>Offer the desktop program an update</button></form>
<h2>Faults</h2>
<form method="post" action="/practice/faults">
  <select name="route">
    ${faults.places.map((place) => html`<option>${place}</option>`)}
  </select>
  <input name="delay" type="number" min="0" placeholder="delay in ms">
  <input name="status" type="number" min="200" max="599" placeholder="status">
  <input name="error" placeholder="error text">
  <label><input name="html" type="checkbox" value="true"> HTML error page</label>
  <label><input name="cut" type="checkbox" value="true"> cut connection</label>
  <label><input name="missing" type="checkbox" value="true"> not on this server</label>
  <label><input name="early" type="checkbox" value="true"> refuse uploads early</label>
  <input name="uploadRate" type="number" min="1" placeholder="bytes read per s">
  <input name="replyRate" type="number" min="1" placeholder="bytes sent per s">
  <input name="times" type="number" min="1" placeholder="how often">
  <button>Set</button>
</form>
${[...faults.active].map(
  ([route, fault]) => html`<form method="post" action="/practice/faults">
    <input type="hidden" name="route" value="${route}"><code>${route} ${JSON.stringify(fault)}</code><button>Lift</button>
  </form>`,
)}
</html>`;

/**
 * The page and the handlers work on the same faults object, so a change shows as soon as the
 * redirect loads the page again. The handlers that change something answer with that redirect,
 * which also keeps a reload from sending the form twice.
 */
export const practiceRoutes = (faults: Faults): Route[] =>
  openRoutes({
    'GET /practice': ({ world }) => textContent(page(world, faults).text, 'text/html'),

    'POST /practice/obs': ({ world, body }) => {
      const account = world.account(body.text('account'));
      if (!account) throw new Refusal('There is no such account', 404);
      // Decided by the state at this moment and not by the label that was pressed. On a page
      // loaded before OBS started elsewhere, "Let OBS send" therefore stops it.
      if (obs(account).stream) stopObs(account);
      else startObs(account);
      return redirect('/practice');
    },

    'POST /practice/phone': ({ world, body }) => {
      const account = world.account(body.text('account'));
      // Takes the first phone of the account. An unknown account and an account without phones
      // both end up undefined here and get the same 404.
      const player = account && phones(account)[0]?.player;
      if (!player) throw new Refusal('There is no such phone', 404);
      const { playing, track_name } = player.playback;
      // A phone that has a track loaded switches between playing and pausing. One that has none
      // can't be resumed, so it is given the whole library to play.
      if (track_name) player.setPlaying(!playing);
      else player.play([...account.music.library.keys()]);
      return redirect('/practice');
    },

    'POST /practice/faults': ({ body }) => {
      const route = body.text('route');
      // Accepts just the places that the page's list offers, so a mistyped route is reported
      // instead of leaving a fault that never takes effect.
      if (!faults.places.includes(route)) throw new Refusal('There is no such route', 404);
      const fault = readFault(body);
      // A form without any fault in it clears the route, which is how the Lift button works: it
      // posts the route name alone.
      if (fault) faults.set(route, fault);
      else faults.active.delete(route);
      return redirect('/practice');
    },
  });
