// Opens pages in Chromium and catches each new one before it has run a line, so that it gets its scripts first.
import type { Chromium, Protocol, Target } from './chromium';

export interface Page {
  target: Target;
  info: Protocol.Target.TargetInfo;
}

export class Pages {
  /** Is asked for pages that other pages open; answers whether it takes care of them. */
  onPopup: (page: Page) => boolean = () => false;
  private readonly caught = new Map<string, Page>();
  private readonly wanted = new Map<string, (page: Page) => void>();
  private opening = 0;

  constructor(private readonly chromium: Chromium) {
    chromium.root.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const page = { target: chromium.target(sessionId), info: targetInfo };
      if (targetInfo.type !== 'page') this.release(page);
      else if (targetInfo.openerId && this.onPopup(page)) return;
      else this.catch(page);
    });
  }

  async start(): Promise<void> {
    await this.chromium.root.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
    });
  }

  async open(options: Protocol.Target.createTargetParameters): Promise<Page> {
    this.opening++;
    try {
      const { targetId } = await this.chromium.root.send('Target.createTarget', options);
      const page = this.caught.get(targetId);
      this.caught.delete(targetId);
      return page ?? (await new Promise<Page>((resolve) => this.wanted.set(targetId, resolve)));
    } finally {
      this.opening--;
      this.releaseOthers();
    }
  }

  private catch(page: Page): void {
    const take = this.wanted.get(page.info.targetId);
    this.wanted.delete(page.info.targetId);
    if (take) {
      take(page);
      return;
    }
    this.caught.set(page.info.targetId, page);
    this.releaseOthers();
  }

  /** Pages that test tools open are none of the program's windows. */
  private releaseOthers(): void {
    if (this.opening > 0) return;
    for (const page of this.caught.values()) this.release(page);
    this.caught.clear();
  }

  private release({ target }: Page): void {
    target.tell('Runtime.runIfWaitingForDebugger');
    this.chromium.root.tell(
      'Target.detachFromTarget',
      target.sessionId ? { sessionId: target.sessionId } : {},
    );
  }
}
