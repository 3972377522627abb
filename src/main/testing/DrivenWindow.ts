import { writeFile } from "node:fs/promises";
import { dialogs, type Window } from "@zorvy/desktop-shell";
import { keyForCharacter, keyForCode } from "./usKeyboard.ts";
import { waitFor } from "./waitFor.ts";

/** In CSS pixels from the upper left corner of the page. */
export interface Point {
  x: number;
  y: number;
}

export interface Box extends Point {
  width: number;
  height: number;
}

/** A point, or the CSS selector of an element whose middle is used. It waits until the element is shown. */
export type Place = Point | string;

export interface PointerOptions {
  /** The modifier keys that are held: "Shift", "Mod+Alt". */
  holding?: string;
}

const MODIFIER_BITS: Readonly<Record<string, number>> = { Alt: 1, Ctrl: 2, Mod: 2, Meta: 4, Shift: 8 };
const DRAG_STEPS = 6;

/**
 * A window of the running application that a test or script controls. Keys and pointer events go through the browser's
 * real input, so they type, move the focus and scroll like a user's. Each call resolves when the renderer has handled
 * its events.
 */
export class DrivenWindow {
  readonly window: Window;

  constructor(window: Window) {
    this.window = window;
  }

  /** Runs a script in the renderer and returns its value. A promise is awaited, and the value must be plain data. */
  async evaluate<T = unknown>(script: string): Promise<T> {
    return (await this.window.page.mainFrame.evaluate(script)) as T;
  }

  /** Waits until a script returns a truthy value, and returns that value. */
  waitFor<T = unknown>(script: string): Promise<NonNullable<Exclude<T, false>>> {
    return waitFor(script, () => this.evaluate<T>(script));
  }

  /** Returns whether the renderer has loaded its document or list of files, and is ready for input. */
  isReady(): Promise<boolean> {
    return this.evaluate<boolean>(
      `performance.getEntriesByType("mark").some(({ name }) => /^zorvy:(editor|landing)Ready$/.test(name))`,
    ).catch(() => false);
  }

  /**
   * Waits until an element is shown and returns its position. If several match, the last one is used, because it is on
   * top.
   */
  find(selector: string): Promise<Box> {
    return waitFor(`the element ${selector}`, () =>
      this.evaluate<Box | undefined>(`(async () => {
        const element = ${lastShown(selector)};
        element?.scrollIntoView({ block: "nearest", inline: "nearest" });
        const measure = () => JSON.stringify(element?.getBoundingClientRect());
        const before = measure();
        // A click would miss an element that is still moving. The pause is necessary because on a busy computer, no frame may be drawn for a while.
        await new Promise((resolve) => { requestAnimationFrame(resolve); setTimeout(resolve, 50); });
        const isSliding = document.getAnimations().some(({ effect }) =>
          effect.target?.contains(element) && effect.getKeyframes().some((frame) => "translate" in frame));
        return element?.isConnected && !isSliding && before === measure() ? JSON.parse(before) : undefined;
      })()`),
    );
  }

  /** Returns the text of an element, or undefined while none is shown. */
  async textOf(selector: string): Promise<string | undefined> {
    return this.evaluate(`${lastShown(selector)}?.textContent`);
  }

  /** Returns whether the focus is on an element or inside it. */
  hasFocus(selector: string): Promise<boolean> {
    return this.evaluate(`!!document.activeElement?.closest(${JSON.stringify(selector)})`);
  }

  /** Presses keys one after another, given by their codes: "Mod+Shift+KeyS", "Shift+ArrowLeft", "Enter". */
  async press(...chords: string[]): Promise<void> {
    for (const chord of chords) {
      const names = chord.split("+");
      const { code, plain, shifted, number } = keyForCode(names.pop()!);
      const key = names.includes("Shift") ? shifted : plain;
      const writes = names.every((name) => name === "Shift");
      const text = key === "Enter" ? "\r" : key.length === 1 ? key : undefined;
      await this.#strike({ code, key, number, modifiers: bitsOf(names), text: writes ? text : undefined });
    }
  }

  /** Types a text in any script, key by key. A line break presses Enter, and a tab presses Tab. */
  async type(text: string): Promise<void> {
    for (const character of text) {
      if (character === "\n" || character === "\t") await this.press(character === "\n" ? "Enter" : "Tab");
      // Characters outside the basic plane have no key. Users insert them from a palette.
      else if (character.length > 1) await this.insertText(character);
      else {
        const { code = "", number = 0, plain = character } = keyForCharacter(character) ?? {};
        const modifiers = bitsOf(plain === character ? [] : ["Shift"]);
        await this.#strike({ code, key: character, number, modifiers, text: character });
      }
    }
  }

  /**
   * Shows the unfinished text of an input method. An empty text cancels the composition, and `insertText` completes it.
   */
  async compose(text: string): Promise<void> {
    const end = text.length;
    await (await this.session()).ask("Input.imeSetComposition", { text, selectionStart: end, selectionEnd: end });
  }

  /** Inserts a text at once and without keys, like an input method or a palette. */
  async insertText(text: string): Promise<void> {
    await (await this.session()).ask("Input.insertText", { text });
  }

  async hover(place: Place): Promise<void> {
    await this.#point("mouseMoved", await this.#locate(place));
  }

  /** `count` is 2 for a double click and 3 for a triple click. */
  async click(
    place: Place,
    { holding, button = "left", count = 1 }: PointerOptions & { button?: "left" | "right"; count?: number } = {},
  ): Promise<void> {
    const point = await this.#locate(place);
    await this.#point("mouseMoved", point, { holding });
    for (let clickCount = 1; clickCount <= count; clickCount++) {
      await this.#point("mousePressed", point, { holding, button, clickCount });
      await this.#point("mouseReleased", point, { holding, button, clickCount });
    }
  }

  doubleClick(place: Place): Promise<void> {
    return this.click(place, { count: 2 });
  }

  rightClick(place: Place): Promise<void> {
    return this.click(place, { button: "right" });
  }

  /** Presses the button at one position and releases it at another. `beforeRelease` runs before the release. */
  async drag(
    from: Place,
    to: Place,
    { holding, beforeRelease }: PointerOptions & { beforeRelease?: () => Promise<unknown> } = {},
  ): Promise<void> {
    const [start, end] = [await this.#locate(from), await this.#locate(to)];
    const held = { holding, button: "left" } as const;
    await this.#point("mouseMoved", start, { holding });
    await this.#point("mousePressed", start, { ...held, clickCount: 1 });
    for (let step = 1; step <= DRAG_STEPS; step++) {
      const along = (axis: keyof Point) => start[axis] + ((end[axis] - start[axis]) * step) / DRAG_STEPS;
      await this.#point("mouseMoved", { x: along("x"), y: along("y") }, held);
    }
    await beforeRelease?.();
    await this.#point("mouseReleased", end, { ...held, clickCount: 1 });
  }

  /**
   * Touches a position and lifts the finger at another one, or taps if there is only one. `rests` pauses at the end, so
   * that the movement isn't a flick. `beforeMove` runs before the finger moves.
   */
  async touch(
    from: Place,
    to: Place = from,
    { rests = false, beforeMove }: { rests?: boolean; beforeMove?(): Promise<unknown> } = {},
  ): Promise<void> {
    const session = await this.session();
    const [start, end] = [await this.#locate(from), await this.#locate(to)];
    // The renderer receives these times, so that a flick is still recognized on a busy computer.
    let timestamp = Date.now() / 1000;
    const dispatch = (type: "touchStart" | "touchMove" | "touchEnd", touchPoints: Point[]) => {
      timestamp += 0.01;
      return session.ask("Input.dispatchTouchEvent", { type, touchPoints, timestamp });
    };
    await dispatch("touchStart", [start]);
    await beforeMove?.();
    for (let step = 1; step <= DRAG_STEPS && to !== from; step++) {
      const along = (axis: keyof Point) => start[axis] + ((end[axis] - start[axis]) * step) / DRAG_STEPS;
      await dispatch("touchMove", [{ x: along("x"), y: along("y") }]);
    }
    if (rests) {
      timestamp += 0.2;
      await dispatch("touchMove", [{ x: end.x, y: end.y + 1 }]);
    }
    await dispatch("touchEnd", []);
  }

  /** Drags files from the user's desktop to a position and drops them there. */
  async dropFiles(place: Place, ...files: string[]): Promise<void> {
    const event = { ...(await this.#locate(place)), data: { items: [], files, dragOperationsMask: 1 } };
    const session = await this.session();
    for (const type of ["dragEnter", "dragOver", "drop"] as const) {
      await session.ask("Input.dispatchDragEvent", { ...event, type });
    }
  }

  /** Runs an action that opens a file dialog, and chooses these files. */
  async pickFiles(act: () => Promise<unknown>, ...files: string[]): Promise<void> {
    const { openFiles } = dialogs;
    const asked = new Promise<void>((resolve) => {
      dialogs.openFiles = async () => {
        resolve();
        return files;
      };
    });
    await act();
    await asked;
    dialogs.openFiles = openFiles;
  }

  /** Turns the mouse wheel at a position by these distances in pixels. Positive values scroll down and right. */
  async wheel(place: Place, { x = 0, y = 0 }: Partial<Point>, { holding }: PointerOptions = {}): Promise<void> {
    await this.#point("mouseWheel", await this.#locate(place), { holding, deltaX: x, deltaY: y });
  }

  /**
   * Clicks through the menus to an action: `choose("file", "saveAs")`. If the action is already visible on the toolbar,
   * in the status bar or in an open menu, its own name is enough.
   */
  async choose(...names: string[]): Promise<void> {
    for (const name of names) await this.click(`[data-action="${name}"], [data-menu="${name}"]`);
  }

  /** Sets the page's size, which can exceed that of the display, and its device pixel ratio. */
  async resize(width: number, height: number, scale = 1): Promise<void> {
    const metrics = { width, height, deviceScaleFactor: scale, mobile: false };
    await (await this.session()).ask("Emulation.setDeviceMetricsOverride", metrics);
    await this.waitFor(`innerWidth === ${width} && innerHeight === ${height}`);
    // The renderer only moves its content in the next frame. Until then, a click would use the old position.
    await this.evaluate("new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))");
  }

  /** Saves a screenshot of the page as a PNG file. */
  async screenshot(path: string): Promise<void> {
    const { data } = await (await this.session()).ask("Page.captureScreenshot", { format: "png" });
    await writeFile(path, data, "base64");
  }

  /** Closes the window without asking about changes. */
  async close(): Promise<void> {
    if (this.window.isDestroyed()) return;
    await new Promise<void>((resolve) => {
      this.window.on("closed", resolve);
      this.window.destroy();
    });
  }

  /** The window's DevTools session, for commands without a method in this class. */
  async session() {
    return (await this.window.page.open()).session;
  }

  async #strike({ number, text, ...key }: Stroke): Promise<void> {
    const session = await this.session();
    const event = { ...key, windowsVirtualKeyCode: number };
    // Each event gives the focus to this window. If they were sent separately, the key could already have activated
    // another window.
    await Promise.all([
      // If the key closes its window, the browser never answers.
      session.ask("Input.dispatchKeyEvent", { ...event, type: text ? "keyDown" : "rawKeyDown", text }).catch(gone),
      session.ask("Input.dispatchKeyEvent", { ...event, type: "keyUp" }).catch(gone),
    ]);
  }

  async #point(
    type: "mouseMoved" | "mousePressed" | "mouseReleased" | "mouseWheel",
    point: Point,
    { holding, ...details }: PointerDetails = {},
  ): Promise<void> {
    const modifiers = bitsOf(holding?.split("+") ?? []);
    await (await this.session()).ask("Input.dispatchMouseEvent", { type, ...point, modifiers, ...details }).catch(gone);
  }

  async #locate(place: Place): Promise<Point> {
    if (typeof place !== "string") return { x: place.x, y: place.y };
    const { x, y, width, height } = await this.find(place);
    return { x: x + width / 2, y: y + height / 2 };
  }
}

interface Stroke {
  code: string;
  key: string;
  number: number;
  modifiers: number;
  text: string | undefined;
}

interface PointerDetails extends PointerOptions {
  button?: "left" | "right";
  clickCount?: number;
  deltaX?: number;
  deltaY?: number;
}

function bitsOf(modifiers: string[]): number {
  return modifiers.reduce((bits, name) => {
    const bit = MODIFIER_BITS[name];
    if (!bit) throw new Error(`"${name}" is no key that can be held`);
    return bits | bit;
  }, 0);
}

function lastShown(selector: string): string {
  const isShown = `(element) => element.checkVisibility({ visibilityProperty: true, opacityProperty: true })`;
  return `[...document.querySelectorAll(${JSON.stringify(selector)})].findLast(${isShown})`;
}

function gone(error: Error): void {
  if (error.message !== "The page has gone") throw error;
}
