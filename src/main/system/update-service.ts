/** The way of an update: offered, downloaded, checked, started. */
import { open, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { BridgeArgs } from '../../shared/bridge';
import { messageOf } from '../../shared/message-of';
import type { UpdateCheckResult } from '../../shared/records';
import { compareVersions } from '../../shared/versions';
import { renameWhenFree } from './rename-file';
import { saveBody } from './save-body';
import { type Fetch, fetchUpdateInfo, type UpdateInfo } from './update-description';
import type { Signature } from './update-installer';

const OFFER_AGAIN_AFTER_MS = 1500;
const QUIT_AFTER_MS = 400;
/** How long a download may go without another byte. */
const LONGEST_SILENCE_MS = 60_000;

type Announcement = 'onUpdateAvailable' | 'onUpdateDownloadProgress' | 'onUpdateReady';

export interface UpdateOptions {
  /** Where descriptions are looked for, in order. */
  addresses: readonly string[];
  ownVersion: string;
  /** The name that an installer's signature must carry. */
  publisher: string;
  /** Where installers are put. */
  folder: string;
  fetch: Fetch;
  /** Where an address leads; fails when a step on the way isn't safe. */
  followRedirects(
    address: string,
    isSafe: (address: string) => boolean,
    signal: AbortSignal,
  ): Promise<string>;
  readSignature(file: string): Promise<Signature>;
  startInstaller(file: string): Promise<unknown>;
  quit(): void;
  announce<N extends Announcement>(name: N, ...args: BridgeArgs<N>): void;
}

export class UpdateService {
  /** From 'downloading' on, the offer stays as it is. */
  private phase: 'idle' | 'downloading' | 'ready' | 'installing' = 'idle';
  private offer: UpdateInfo | undefined;

  constructor(private readonly options: UpdateOptions) {}

  /** Announces a version that is newer than the program, once. */
  async check(): Promise<void> {
    if (this.phase !== 'idle') return;
    try {
      this.consider(await this.fetchInfo());
    } catch (failure) {
      console.warn('[Kavoron] Update-Prüfung fehlgeschlagen:', messageOf(failure));
    }
  }

  /** Checks because the user asked, and so announces a known offer again. */
  async checkNow(): Promise<UpdateCheckResult> {
    try {
      const found = await this.fetchInfo();
      if (!this.isNewer(found)) return { ok: true, available: false };
      if (found.version === this.offer?.version) this.announceOffer(this.offer);
      else this.consider(found);
      return { ok: true, available: true, version: found.version };
    } catch (failure) {
      const error = messageOf(failure);
      console.warn('[Kavoron] Update-Prüfung fehlgeschlagen:', error);
      return { ok: false, error };
    }
  }

  /** For a page that has just loaded, and knows of none. What a download has reached, it hears anyway. */
  announceAgain(): void {
    const isOpen = this.phase === 'idle' || this.phase === 'ready';
    if (this.offer && isOpen) this.announceOffer(this.offer);
  }

  async download(): Promise<void> {
    const offer = this.offer;
    if (!offer) return;
    if (this.phase === 'ready') this.announceOffer(offer);
    if (this.phase !== 'idle') return;

    this.phase = 'downloading';
    const file = this.installerOf(offer);
    const part = `${file}.part`;
    try {
      // One that another program held for too long is still there.
      if (!(await isComplete(part, offer.size))) await this.fetchInstaller(offer, part);
      await renameWhenFree(part, file);
      this.phase = 'ready';
      this.announceOffer(offer);
    } catch (failure) {
      console.warn('[Kavoron] Update-Download fehlgeschlagen:', messageOf(failure));
      this.startOver(offer);
    }
  }

  /** Starts the installer, which replaces the program and starts it again. */
  async install(): Promise<void> {
    const offer = this.offer;
    if (!offer || this.phase !== 'ready') return;

    this.phase = 'installing';
    const file = this.installerOf(offer);
    const refusal = await this.refusalOf(file);
    if (refusal) {
      console.warn('[Kavoron] Update abgelehnt:', refusal);
      await remove(file);
      this.startOver(offer);
      return;
    }
    await this.options.startInstaller(file);
    setTimeout(() => this.options.quit(), QUIT_AFTER_MS);
  }

  private fetchInfo(): Promise<UpdateInfo> {
    return fetchUpdateInfo(this.options.addresses, this.options.fetch);
  }

  private isNewer({ version }: Pick<UpdateInfo, 'version'>): boolean {
    return compareVersions(version, this.options.ownVersion) > 0;
  }

  private consider(found: UpdateInfo): void {
    if (this.phase !== 'idle' || !found.url || !this.isNewer(found)) return;
    if (found.version === this.offer?.version) return;
    this.offer = found;
    console.log('[Kavoron] Update verfügbar:', found.version);
    this.announceOffer(found);
  }

  private announceOffer({ version, changes }: UpdateInfo): void {
    if (this.phase === 'ready') this.options.announce('onUpdateReady');
    else this.options.announce('onUpdateAvailable', version, changes);
  }

  private installerOf({ version }: UpdateInfo): string {
    return join(this.options.folder, `Kavoron-Update-${version.replace(/[^A-Za-z0-9.-]/g, '')}.exe`);
  }

  private async fetchInstaller(offer: UpdateInfo, file: string): Promise<void> {
    const silence = new AbortController();
    const timer = setTimeout(() => silence.abort(new Error('keine Daten mehr')), LONGEST_SILENCE_MS);
    try {
      await this.receiveInstaller(offer, file, silence.signal, () => timer.refresh());
    } catch (failure) {
      await remove(file);
      throw failure;
    } finally {
      clearTimeout(timer);
    }
  }

  private async receiveInstaller(
    { url, size }: UpdateInfo,
    file: string,
    signal: AbortSignal,
    onBytes: () => void,
  ): Promise<void> {
    if (!isSafeAddress(url)) throw new Error('keine sichere Adresse');
    const address = await this.options.followRedirects(url, isSafeAddress, signal);
    // A further redirect could lead to an address that is not safe.
    const response = await this.options.fetch(address, { redirect: 'error', signal });
    const length = Number(response.headers.get('Content-Length'));
    let announced: number | undefined;
    const received = await saveBody(response, file, (bytes) => {
      onBytes();
      const percent = length ? Math.floor((bytes * 100) / length) : 0;
      if (percent === announced) return;
      announced = percent;
      this.options.announce('onUpdateDownloadProgress', percent);
    });
    if (size && received !== size) throw new Error('Datei unvollständig');
    if (!(await isWindowsProgram(file))) throw new Error('keine Windows-Installationsdatei');
  }

  /** Why the file must not be started; nothing when Windows vouches for it and its publisher, and it is no old one. */
  private async refusalOf(file: string): Promise<string | undefined> {
    try {
      const { status, publisher, version } = await this.options.readSignature(file);
      if (status !== 'Valid') return `Signatur ${status}`;
      if (publisher !== this.options.publisher) return `signiert von ${publisher}`;
      return !version || this.isNewer({ version }) ? undefined : `nur Version ${version}`;
    } catch (failure) {
      return messageOf(failure);
    }
  }

  /** Offers an update again after a moment in which the page shows the failure. */
  private startOver(offer: UpdateInfo): void {
    this.phase = 'idle';
    this.offer = undefined;
    this.options.announce('onUpdateDownloadProgress', 0);
    setTimeout(() => {
      // A check can have found it, or a newer one, meanwhile.
      if (this.offer) return;
      this.offer = offer;
      this.announceOffer(offer);
    }, OFFER_AGAIN_AFTER_MS);
  }
}

/** Over plain http anyone on the way could replace the installer; on the own computer there is no way. */
function isSafeAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return (
    protocol === 'https:' || (protocol === 'http:' && /^(localhost|127(\.\d+){3}|\[::1\])$/.test(hostname))
  );
}

const remove = (file: string): Promise<void> => rm(file, { force: true }).catch(() => {});

/** Without a known size nobody can tell. */
const isComplete = (file: string, size: number): Promise<boolean> =>
  stat(file).then(
    (found) => size > 0 && found.size === size,
    () => false,
  );

async function isWindowsProgram(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer } = await file.read(Buffer.alloc(2), 0, 2, 0);
    return buffer.toString('latin1') === 'MZ';
  } finally {
    await file.close();
  }
}
