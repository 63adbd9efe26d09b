/** The regions of the manager's view; its parts fill them. */
import { t } from '../../../core/text';
import { byId } from '../../../ui/markup/elements';
import { chatIcon, infoIcon } from '../../../ui/markup/icons';
import { html, render } from '../../../ui/markup/markup';
import { managerIcon } from '../../on-air/on-air-tabs';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';

const PANES = [
  ['mix', 'Mischpult', 'oamMix'],
  ['layout', 'Studio-Layout', 'oamLayout'],
  ['dev', 'Geräte', 'oamDev'],
] as const;

/** Shows one of the panes below the sources. */
export function showTab(tab: string): void {
  const [shown] = PANES.find(([key]) => key === tab) ?? PANES[0];
  cfg.tab = shown;
  for (const [key, , id] of PANES) {
    byId(id).hidden = key !== shown;
    const button = byId(`${id}Tab`);
    button.classList.toggle('on', key === shown);
    button.ariaSelected = String(key === shown);
  }
}

export function drawFrame(view: HTMLElement): void {
  render(
    view,
    html`
      <header class="oam-head">
        <span class="oam-sign">${managerIcon}</span>
        <div class="row-text">
          <h1>On Air Manager</h1>
          <p class="muted if-room">Was du hier im Studio siehst und hörst, bekommen deine Zuschauer.</p>
        </div>
        <div class="tabs" id="oamModes">
          <button type="button" class="chip on" data-click="mode studio">Kavoron-Studio</button>
          <button type="button" class="chip" data-click="mode obs">OBS</button>
        </div>
        <button type="button" class="btn small quiet" data-click="tips">${infoIcon}Tipps</button>
      </header>
      <p class="oam-err" id="oamErr" role="alert" hidden></p>
      <div class="oam-columns">
        <div class="oam-main">
          <div id="oamObs"></div>
          <div class="oam-stage"><canvas width="1280" height="720"></canvas><span></span><p id="oamHint"></p></div>
          <div class="card oam-status">
            <div id="oamSt"></div>
            <div id="oamGo"></div>
            <div class="oam-set">
            <input class="field" id="oamTitle" maxlength="100" placeholder="Titel deines Sets" aria-label="Titel deines Sets"
              autocomplete="off" data-input="title" data-change="title" />
            <div class="line" id="oamQuality">
              <select class="field" id="oamQual" aria-label="Qualität" data-change="quality">
                <option value="auto">${t('Automatisch')}</option>
                <option value="480">480p</option>
                <option value="720">720p</option>
                <option value="1080">1080p</option>
              </select>
              <select class="field" id="oamFps" aria-label="Bildrate" data-change="rate">
                <option value="30">30 fps</option>
                <option value="60">60 fps</option>
              </select>
              <button type="button" class="btn secondary" id="oamNet" data-click="nettest"
                title="Prüft, wie schnell Daten von dir beim Kavoron-Server ankommen">Verbindung testen</button>
            </div>
            </div>
          </div>
          <div class="oam-srcs" id="oamSrcs"></div>
          <section class="card oam-panes">
            <div class="tabs" role="tablist">
              ${PANES.map(
                ([key, name, id]) =>
                  html`<button type="button" class="chip" role="tab" id="${id}Tab" aria-controls="${id}" data-click="tab ${key}">${name}</button>`,
              )}
            </div>
            ${PANES.map(([, , id]) => html`<div class="stack" id="${id}" role="tabpanel" aria-labelledby="${id}Tab"></div>`)}
          </section>
        </div>
        <aside class="oam-side">
          <section class="card" id="oamSide"></section>
          <section class="card oam-chat">
            <h3 class="label">Live-Chat</h3>
            <div id="oamChat"><div class="empty">${chatIcon}<p>Der Chat startet, sobald du live bist.</p></div></div>
          </section>
          <section class="card oam-vods">
            <h3 class="label">Aufzeichnungen</h3>
            <div id="oamVods"></div>
          </section>
        </aside>
      </div>`,
  );
  manager.canvas = view.querySelector('canvas');
  manager.g = manager.canvas?.getContext('2d', { alpha: false }) ?? null;
  showTab(cfg.tab ?? 'mix');
}
