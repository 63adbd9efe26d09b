/** The settings' card that says who is signed in, and signs them out. */
import { page, state } from '../../core/page';
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { signOutIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { addCard, settingsPage } from './settings-pages';

function showAccount(): void {
  const { currentAuthUser: user } = state;
  const account = byId('settingsAccountName');
  // A name that is written from right to left must not turn the address around.
  render(
    account,
    user ? html`<bdi>${user.name}</bdi> (<bdi>${user.email}</bdi>)` : html`${t('Nicht angemeldet')}`,
  );
  account.title = user ? `${user.name} (${user.email})` : '';
}

export function startAccountCard(): void {
  const card = addCard(
    'account',
    html`<section class="card" id="accountCard">
      <h3 class="label">Account</h3>
      <div class="line">
        <span class="cut no-i18n" id="settingsAccountName">–</span>
        <button type="button" class="btn secondary small push" data-click="signOut">${signOutIcon}Abmelden</button>
      </div>
    </section>`,
  );
  handleActions(card, { signOut: () => page.logoutUser() });
  settingsPage('account').addEventListener('shown', showAccount);
}
