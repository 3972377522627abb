import type { ChannelListener } from "@zorvy/desktop-ipc";
import type { Protocol } from "devtools-protocol";
import type { BridgeMessage } from "../bridge/BridgeMessage.ts";
import type { Engine, NewPage } from "../engine/Engine.ts";
import { Emitter } from "../events/Emitter.ts";
import { PreventableEvent } from "../events/PreventableEvent.ts";
import type { FileRequest } from "../page/chooseFiles.ts";
import { Page, type PageOptions } from "../page/Page.ts";
import { type Bounds, fitScreen, type Point, type Size } from "./fitScreen.ts";
import { Typist } from "./Typist.ts";
import { workUnseen } from "./workUnseen.ts";

/** A window without a size fills the screen's work area. */
export interface WindowOptions extends PageOptions, Partial<Size> {
  /** Where its upper left corner is, if it is seen as a whole there. Left out, the window is in the middle. */
  position?: Point;
  /** Whether the size is that of the page, without the window's border. */
  contentSizing?: boolean;
  minWidth?: number;
  minHeight?: number;
  /** Whether it appears at once. Otherwise it waits for `show`. */
  show?: boolean;
  title?: string;
  /** A page that is never on the screen, but works as if it were. It needs another window that is. */
  offscreen?: boolean;
}

export interface WindowEvents {
  /** The user or the application wants to close the window. Unless that is prevented, it closes. */
  close: [event: PreventableEvent];
  closed: [];
  /** The window can appear in its final size. One that nobody shows now stays out of sight until `show`. */
  "ready-to-show": [];
  resized: [];
  /** The page has changed its title. Unless that is prevented, the window takes it over. */
  "title-change": [event: PreventableEvent, title: string];
}

/** What a window needs of the application. */
export interface WindowHost {
  engine(): Promise<Engine>;
  onChannel(name: string, ...event: Parameters<ChannelListener>): void;
  onFocus(window: Window, focused: boolean): void;
  /** Settles as soon as the browser has another window than this one, if one is on its way. */
  findOtherWindow(window: Window): Promise<unknown>;
  /** Lets the user choose files for a page. */
  chooseFiles(window: Window, request: FileRequest): Promise<string[]>;
}

const SIZE_SETTLES_MS = 300;

let lastId = 0;

/** A window on the user's screen. */
export class Window extends Emitter<WindowEvents> {
  readonly id = ++lastId;
  readonly page: Page;
  readonly typist = new Typist();
  readonly #options: WindowOptions;
  readonly #host: WindowHost;
  #title: string | undefined;
  #bounds: Bounds;
  #contentSize: Size;
  #state: Protocol.Browser.WindowState = "normal";
  #isShown: boolean;
  /** Moves and sizes the window, as soon as there is one. */
  #arrange: ((bounds: Protocol.Browser.Bounds) => void) | undefined;
  #readBounds: () => Promise<void> = async () => {};
  #growing: NodeJS.Timeout | undefined;
  #isEnding = false;
  /** How many boxes wait for an answer before anything else may happen in this window. */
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
      hear: (message) => this.#hear(message),
      onChannel: (name, ...event) => host.onChannel(name, ...event),
    });
    this.page.on("destroyed", () => this.emit("closed"));
    this.page.on("document-ready", () => this.#title !== undefined && this.setTitle(this.#title));
    if (show) this.show();
  }

  get isOffscreen(): boolean {
    return this.#options.offscreen ?? false;
  }

  /** Whether it has gone, or is about to go, which takes a moment. */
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

  /** The page's part of the window. */
  contentSize(): Size {
    return this.#contentSize;
  }

  /** Where the window is now, with its border. */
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

  /** Brings a minimized or maximized window back to its own size. */
  restore(): void {
    this.#setState("normal");
  }

  /** Brings the window before all others and gives it the keyboard. */
  focus(): void {
    if (this.#arrange) this.page.bringToFront();
  }

  /** Closes the window as its button does: whoever listens to "close" may prevent it. */
  close(): void {
    if (!this.isDestroyed() && this.#mayClose()) this.destroy();
  }

  /** Closes the window, whatever anybody says. */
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

  /** Keeps the user out of this window until he is done with a box that belongs to it. */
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

  async #place(engine: Engine): Promise<NewPage> {
    const { position, offscreen, isForeign } = this.#options;
    const opening = offscreen ? engine.openHidden() : engine.openWindow(isForeign);
    const [page, area] = await Promise.all([opening, engine.findWorkArea(position)]);
    const { width = area.width, height = area.height } = this.#options;
    if (offscreen) {
      await workUnseen(page.target.session, { width, height });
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
    const { x: left, y: top, ...size } = fitScreen({ width, height }, position, area);
    this.#arrange({ ...size, left, top });
    // What the border takes can't be told from what the page says: that may be the size that it had before.
    if (this.#options.contentSizing) session.tell("Browser.setContentsSize", { windowId, ...size });
    if (this.#state !== "normal") this.#arrange({ windowState: this.#state });
    this.emit("ready-to-show");
    if (!this.#isShown) this.#setState("minimized");
    return page;
  }

  #hear(message: BridgeMessage): void {
    if (message.kind === "size") void this.#takeSize(message);
    else if (message.kind === "focus") this.#host.onFocus(this, message.focused);
    else if (message.kind === "key") this.typist.noteKey(message.writes);
    else if (message.kind === "title") this.#takeTitle(message.title);
  }

  async #takeSize({ width, height }: Size): Promise<void> {
    this.#contentSize = { width, height };
    await this.#readBounds().catch(() => {});
    if (this.isDestroyed()) return;
    this.#keepMinimum();
    this.emit("resized");
  }

  /** The browser knows no smallest size, so a window that was made too small grows back when the user lets go of it. */
  #keepMinimum(): void {
    clearTimeout(this.#growing);
    if (this.#state !== "normal") return;
    const { minWidth = 0, minHeight = 0 } = this.#options;
    const { width, height } = this.#bounds;
    if (width >= minWidth && height >= minHeight) return;
    const size = { width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    this.#growing = setTimeout(() => this.#arrange?.(size), SIZE_SETTLES_MS).unref();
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
