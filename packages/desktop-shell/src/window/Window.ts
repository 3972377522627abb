import type { ChannelListener } from "@zorvy/desktop-ipc";
import type { Protocol } from "devtools-protocol";
import type { BridgeMessage } from "../bridge/BridgeMessage.ts";
import type { BrowserEngine, NewPage } from "../engine/BrowserEngine.ts";
import { Emitter } from "../events/Emitter.ts";
import { PreventableEvent } from "../events/PreventableEvent.ts";
import type { FileChoiceRequest } from "../page/chooseFiles.ts";
import { Page, type PageOptions } from "../page/Page.ts";
import { emulateVisiblePage } from "./emulateVisiblePage.ts";
import { type Bounds, fitToScreen, type Point, type Size } from "./fitToScreen.ts";
import { TypingMonitor } from "./TypingMonitor.ts";

/** Without a size, the window fills the screen's work area. */
export interface WindowOptions extends PageOptions, Partial<Size> {
  /**
   * The position of the upper left corner, which is corrected if the window wouldn't be completely visible. By default,
   * the window is centred.
   */
  position?: Point;
  /** Whether the size is that of the contents, without the window's border. */
  contentSizing?: boolean;
  minWidth?: number;
  minHeight?: number;
  /** Whether the window appears immediately. Otherwise, it stays hidden until `show` is called. */
  show?: boolean;
  title?: string;
  /** Whether the page is never visible, but works as if it were. Needs another window that is visible. */
  offscreen?: boolean;
}

export interface WindowEvents {
  /** The user or the application wants to close the window. It closes unless a listener prevents it. */
  close: [event: PreventableEvent];
  closed: [];
  /** The window has its final size. Unless it is shown now, it stays hidden until `show` is called. */
  "ready-to-show": [];
  resized: [];
  /** The page has changed its title. The window uses it unless a listener prevents it. */
  "title-change": [event: PreventableEvent, title: string];
}

/** What a window needs from the application. */
export interface WindowHost {
  engine(): Promise<BrowserEngine>;
  onChannel(name: string, ...event: Parameters<ChannelListener>): void;
  onFocus(window: Window, focused: boolean): void;
  /** Resolves as soon as the browser has a window other than this one, if one is being opened. */
  findOtherWindow(window: Window): Promise<unknown>;
  /** Lets the user choose files for a page. */
  chooseFiles(window: Window, request: FileChoiceRequest): Promise<string[]>;
}

const RESIZE_DELAY_MS = 300;

let lastId = 0;

/** A window on the user's screen, or a hidden one. */
export class Window extends Emitter<WindowEvents> {
  readonly id = ++lastId;
  readonly page: Page;
  readonly typing = new TypingMonitor();
  readonly #options: WindowOptions;
  readonly #host: WindowHost;
  #title: string | undefined;
  #bounds: Bounds;
  #contentSize: Size;
  #state: Protocol.Browser.WindowState = "normal";
  #isShown: boolean;
  /** Sets position, size and state of the window. `undefined` until the window exists. */
  #arrange: ((bounds: Protocol.Browser.Bounds) => void) | undefined;
  #readBounds: () => Promise<void> = async () => {};
  #growing: NodeJS.Timeout | undefined;
  #isEnding = false;
  /** The number of open dialogs that block this window. */
  #modalBoxes = 0;

  constructor(options: WindowOptions, host: WindowHost) {
    super();
    const { width = 0, height = 0, show = false, title } = options;
    this.#options = options;
    this.#host = host;
    this.#title = title;
    this.#bounds = { x: 0, y: 0, width, height };
    this.#contentSize = { width, height };
    this.#isShown = show;
    this.page = new Page(options, {
      engine: () => host.engine(),
      place: (engine) => this.#place(engine),
      findOtherWindow: () => host.findOtherWindow(this),
      mayClose: () => this.#mayClose(),
      chooseFiles: (request) => host.chooseFiles(this, request),
      onBridgeMessage: (message) => this.#hear(message),
      onChannel: (name, ...event) => host.onChannel(name, ...event),
    });
    this.page.on("destroyed", () => this.emit("closed"));
    this.page.on("document-ready", () => this.#title !== undefined && this.setTitle(this.#title));
    if (show) this.show();
  }

  get isOffscreen(): boolean {
    return this.#options.offscreen ?? false;
  }

  /** Whether the window is closed, or about to close. */
  isDestroyed(): boolean {
    return this.#isEnding || this.page.isDestroyed();
  }

  isVisible(): boolean {
    return this.#isShown && !this.isDestroyed();
  }

  isMinimized(): boolean {
    return this.#state === "minimized";
  }

  isMaximized(): boolean {
    return this.#state === "maximized";
  }

  /** The size of the page, without the window's border. */
  contentSize(): Size {
    return this.#contentSize;
  }

  /** Returns the current position and size of the window, including its border. */
  async findBounds(): Promise<Bounds> {
    await this.#readBounds().catch(() => {});
    return this.#bounds;
  }

  show(): void {
    if (this.#options.offscreen) return;
    this.#isShown = true;
    this.page.open();
    if (this.isMinimized()) this.restore();
    this.focus();
  }

  maximize(): void {
    this.#setState("maximized");
  }

  /** Restores a minimised or maximised window to its normal size. */
  restore(): void {
    this.#setState("normal");
  }

  /** Brings the window to the front and gives it the focus. */
  focus(): void {
    if (this.#arrange) this.page.bringToFront();
  }

  /** Closes the window like its close button: a listener of "close" can prevent it. */
  close(): void {
    if (!this.isDestroyed() && this.#mayClose()) this.destroy();
  }

  /** Closes the window without asking. */
  destroy(): void {
    this.#isEnding = true;
    this.page.close();
  }

  title(): string {
    return this.#title ?? "";
  }

  setTitle(title: string): void {
    this.#title = title;
    this.page.mainFrame.evaluate(`document.title = ${JSON.stringify(title)}; 0`).catch(() => {});
  }

  /** Blocks this window until the user has closed a dialog that belongs to it. */
  async holdUntil(done: Promise<unknown>): Promise<void> {
    if (++this.#modalBoxes === 1) this.page.ignoreInput(true);
    await done;
    if (--this.#modalBoxes > 0) return;
    this.page.ignoreInput(false);
    this.focus();
  }

  #mayClose(): boolean {
    if (this.#modalBoxes) return false;
    const event = new PreventableEvent();
    this.emit("close", event);
    return !event.isPrevented;
  }

  #setState(state: "normal" | "maximized" | "minimized"): void {
    this.#state = state;
    this.#arrange?.({ windowState: state });
  }

  async #place(engine: BrowserEngine): Promise<NewPage> {
    const { position, offscreen, isWebPage } = this.#options;
    const opening = offscreen ? engine.openHidden() : engine.openWindow(isWebPage);
    const [page, area] = await Promise.all([opening, engine.findWorkArea(position)]);
    const { width = area.width, height = area.height } = this.#options;
    if (offscreen) {
      await emulateVisiblePage(page.target.session, { width, height });
      return page;
    }
    const { session } = page.target;
    const { windowId, bounds } = await session.ask("Browser.getWindowForTarget");
    this.#bounds = toBounds(bounds);
    this.#readBounds = async () => {
      const { bounds } = await session.ask("Browser.getWindowBounds", { windowId });
      this.#state = bounds.windowState!;
      this.#bounds = toBounds(bounds);
    };
    this.#arrange = (bounds) => session.tell("Browser.setWindowBounds", { windowId, bounds });
    const { x: left, y: top, ...size } = fitToScreen({ width, height }, position, area);
    this.#arrange({ ...size, left, top });
    // The size of the border can't be calculated from the size that the page reports, which may be the previous one.
    if (this.#options.contentSizing) session.tell("Browser.setContentsSize", { windowId, ...size });
    if (this.#state !== "normal") this.#arrange({ windowState: this.#state });
    this.emit("ready-to-show");
    if (!this.#isShown) this.#setState("minimized");
    return page;
  }

  #hear(message: BridgeMessage): void {
    if (message.kind === "size") void this.#takeSize(message);
    else if (message.kind === "focus") this.#host.onFocus(this, message.focused);
    else if (message.kind === "key") this.typing.noteKey(message.writes);
    else if (message.kind === "title") this.#takeTitle(message.title);
  }

  async #takeSize({ width, height }: Size): Promise<void> {
    this.#contentSize = { width, height };
    await this.#readBounds().catch(() => {});
    if (this.isDestroyed()) return;
    this.#keepMinimum();
    this.emit("resized");
  }

  /** The browser has no minimum size, so a window that was made too small is enlarged after the user has resized it. */
  #keepMinimum(): void {
    clearTimeout(this.#growing);
    if (this.#state !== "normal") return;
    const { minWidth = 0, minHeight = 0 } = this.#options;
    const { width, height } = this.#bounds;
    if (width >= minWidth && height >= minHeight) return;
    const size = { width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    this.#growing = setTimeout(() => this.#arrange?.(size), RESIZE_DELAY_MS).unref();
  }

  #takeTitle(title: string): void {
    if (title === this.#title) return;
    const event = new PreventableEvent();
    this.emit("title-change", event, title);
    if (event.isPrevented && this.#title !== undefined) this.setTitle(this.#title);
    else this.#title = title;
  }
}

function toBounds({ left = 0, top = 0, width = 0, height = 0 }: Protocol.Browser.Bounds): Bounds {
  return { x: left, y: top, width, height };
}
