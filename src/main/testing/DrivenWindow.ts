import type { Window } from "@zorvy/desktop-shell";

/** A window of the running application, in the hands of a test or a script. */
export class DrivenWindow {
  readonly window: Window;

  constructor(window: Window) {
    this.window = window;
  }

  /** Runs a script in the page and answers its value, which is awaited and must be plain data. */
  async evaluate<T = unknown>(script: string): Promise<T> {
    return (await this.window.page.mainFrame.evaluate(script)) as T;
  }

  /** Whether the page has its document and is ready for the user. */
  isReady(): Promise<boolean> {
    return this.evaluate<boolean>(`performance.getEntriesByName("zorvy:editorReady").length > 0`).catch(() => false);
  }

  /** Presses a key together with Ctrl. */
  async press(code: string, keys: { shiftKey?: boolean } = {}): Promise<void> {
    const event = JSON.stringify({ ctrlKey: true, bubbles: true, ...keys, code });
    await this.evaluate(`document.activeElement.dispatchEvent(new KeyboardEvent("keydown", ${event}))`);
  }

  /** Closes the window without asking about changes. */
  async close(): Promise<void> {
    if (this.window.isDestroyed()) return;
    await new Promise<void>((resolve) => {
      this.window.on("closed", resolve);
      this.window.destroy();
    });
  }
}
