// Where a window is and how it shows, and the work of bringing Chromium's window there.
import type { BrowserWindowConstructorOptions, Rectangle } from 'electron';
import type { Chromium, Protocol } from './chromium';
import type { Page } from './pages';
import { record } from './record';
import { running } from './running';
import type { PageSession } from './session';

type State = NonNullable<Protocol.Browser.Bounds['windowState']>;

/** Tabs and address bar, which the program's windows have as well here. */
const barsHeight = 87;
/** No screen reaches there. */
const farOff = { left: -20_000, top: -20_000 };

export class Placement {
  visible: boolean;
  state: State;
  private isThrottled: boolean;
  /**
   * Place and size in the normal state. They outlast a time as maximized or fullscreen, when
   * `bounds` reports the display instead.
   */
  private normal: Rectangle;
  private minimum: { width: number; height: number };
  /** Changes of one moment are carried out together, one after the other with the next ones. */
  private isPlanned = false;
  private work: Promise<void> = Promise.resolve();
  /**
   * Set by `follow`. Without it `arrange` returns at once, so earlier changes only gather in the
   * fields.
   */
  private targetId = '';
  /**
   * The state last sent to Chromium, while `state` is the wanted one. `setState` compares with it
   * to skip needless commands.
   */
  private applied: State = 'normal';

  constructor(options: BrowserWindowConstructorOptions) {
    const {
      width = 800,
      height = 600,
      minWidth = 0,
      minHeight = 0,
      show = true,
      fullscreen = false,
    } = options;
    this.visible = show;
    this.state = fullscreen ? 'fullscreen' : 'normal';
    this.isThrottled = options.webPreferences?.backgroundThrottling ?? true;
    this.minimum = { width: minWidth, height: minHeight };
    this.normal = { x: 0, y: 0, width, height };
    // Centered first, so that a missing `x` or `y` keeps the centered value of its own axis. With
    // 800 × 600 on a work area of 1920 × 1080, that is 560 and 240.
    this.center();
    this.normal.x = options.x ?? this.normal.x;
    this.normal.y = options.y ?? this.normal.y;
  }

  get bounds(): Rectangle {
    const display = record.displays[0];
    if (display && this.state === 'fullscreen') return display.bounds;
    if (display && this.state === 'maximized') return display.workArea;
    return { ...this.normal };
  }

  set bounds(wanted: Partial<Rectangle>) {
    // Parts left out come from `normal`. So `setMinimum` can pass an empty object just to have the
    // size raised to the new minimum.
    const { x, y, width, height } = { ...this.normal, ...wanted };
    this.normal = {
      x: Math.round(x),
      y: Math.round(y),
      width: Math.round(Math.max(width, this.minimum.width)),
      height: Math.round(Math.max(height, this.minimum.height)),
    };
    this.arrange();
  }

  setThrottling(isThrottled: boolean): void {
    this.isThrottled = isThrottled;
    this.arrange();
  }

  setMinimum(width: number, height: number): void {
    this.minimum = { width, height };
    this.bounds = {};
  }

  center(): void {
    const { width, height } = this.normal;
    const area = record.displays[0]?.workArea ?? this.normal;
    this.normal.x = Math.round(area.x + (area.width - width) / 2);
    this.normal.y = Math.round(area.y + (area.height - height) / 2);
  }

  async openPage(session: PageSession): Promise<Page> {
    const [{ pages, isHeadless }, scope] = [await running, await session.scope()];
    const { x, y, width, height } = this.normal;
    const place = this.visible || isHeadless ? { left: x, top: y } : farOff;
    // The size given here is that of the outer window, so the bars are added: a height of 600 asks
    // for 687.
    const size = { width, height: height + barsHeight };
    return pages.open({ url: 'about:blank', newWindow: true, ...place, ...size, ...scope });
  }

  /** From now on, changes reach the window of this page. */
  follow(targetId: string): void {
    this.targetId = targetId;
    this.arrange();
  }

  arrange(): void {
    if (this.isPlanned || !this.targetId) return;
    this.isPlanned = true;
    this.work = this.work.then(async () => {
      // Cleared before the first wait. A change that comes during `carryOut` then plans another
      // round behind this one, while earlier changes are covered by this round, which reads the
      // fields only now.
      this.isPlanned = false;
      const { chromium, isHeadless } = await running;
      // The window may close meanwhile.
      await this.carryOut(chromium, isHeadless).catch(() => {});
    });
  }

  private async carryOut(chromium: Chromium, isHeadless: boolean): Promise<void> {
    const { targetId } = this;
    const { windowId } = await chromium.root.send('Browser.getWindowForTarget', { targetId });
    const set = (bounds: Protocol.Browser.Bounds): Promise<unknown> =>
      chromium.root.send('Browser.setWindowBounds', { windowId, bounds });
    const setState = async (windowState: State): Promise<void> => {
      if (this.applied === windowState) return;
      this.applied = windowState;
      await set({ windowState });
    };
    if (!this.visible || this.state === 'minimized') {
      // Without throttling, a page goes on painting while nobody sees it.
      if (!isHeadless) await set(farOff);
      if (this.isThrottled) await setState('minimized');
      return;
    }
    const { x, y, width, height } = this.bounds;
    // A headless Chromium is not sent the maximized or fullscreen state. It gets the display's
    // size as its contents size instead, since `bounds` already answers with that.
    const fillsScreen = this.state !== 'normal' && !isHeadless;
    // Chromium does not move or resize a window that is minimized, maximized or fullscreen. So it
    // goes back to normal first, and takes the wanted state only after its bounds.
    await setState('normal');
    await set({ left: x, top: y, ...(fillsScreen && { width, height }) });
    if (fillsScreen) await setState(this.state);
    else await chromium.root.send('Browser.setContentsSize', { windowId, width, height });
  }
}
