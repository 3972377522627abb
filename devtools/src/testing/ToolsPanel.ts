import { type DrivenWindow, waitFor } from "@zorvy/main/testing";

/** The list of plugins in a window whose developer tools are switched on. */
export class ToolsPanel {
  readonly #window: DrivenWindow;

  private constructor(window: DrivenWindow) {
    this.#window = window;
  }

  static async open(window: DrivenWindow): Promise<ToolsPanel> {
    // The tool window may be open since before a reload. Then its launcher is hidden.
    await window.click(`:is(.zrv-devtools-launchers [aria-label="Developer tools"], .zrv-devtools-window h2)`);
    // Other tabs may still be added and move this one away from the pointer.
    await window.waitFor(`(() => {
      document.querySelector('.zrv-devtools-window [role="tab"]:last-child')?.click();
      return !!document.querySelector(".zrv-devtools-plugins");
    })()`);
    return new ToolsPanel(window);
  }

  /** Shows another tab. `click` and `isOn` then apply to it. */
  async show(tab: string): Promise<void> {
    await this.#window.click(`[role="tab"][data-testid="${tab}"]`);
  }

  /**
   * Clicks the button or switch with exactly this text. Repeats it if a plugin that was added has moved it meanwhile.
   */
  async click(words: string): Promise<void> {
    await waitFor(words, async () => {
      const isThere = await this.#window.evaluate<boolean>(`(() => {
        const things = [...document.querySelectorAll(".zrv-devtools-page :is(button, label)")];
        const wanted = things.find(({ textContent }) => textContent === ${JSON.stringify(words)});
        wanted?.setAttribute("data-wanted", "");
        wanted?.addEventListener("click", () => wanted.removeAttribute("data-wanted"), { once: true });
        return !!wanted && !wanted.disabled;
      })()`);
      if (!isThere) return false;
      await this.#window.click("[data-wanted]");
      // The click may have reloaded the window.
      return this.#window.evaluate(`!document.querySelector("[data-wanted]")`).catch(() => true);
    });
  }

  /** Whether the switch with exactly this text is on. */
  isOn(words: string): Promise<boolean | undefined> {
    return this.#window.evaluate(`(() => {
      const labels = [...document.querySelectorAll(".zrv-devtools-page label")];
      return labels.find(({ textContent }) => textContent === ${JSON.stringify(words)})?.control.checked;
    })()`);
  }

  async switchAllOn(): Promise<void> {
    await this.#switchAll(true);
  }

  /** Switches off all plugins that can be, and waits until they have stopped. */
  async switchAllOff(): Promise<void> {
    await this.#switchAll(false);
    await this.#window.waitFor(`!document.querySelector(".zrv-devtools-plugin-settings")`);
  }

  /** Returns the names in the global object `devtools` and the types of the window's event listeners. */
  async traces(): Promise<{ names: string[]; listeners: string[] }> {
    const session = await this.#window.session();
    const { result } = await session.ask("Runtime.evaluate", { expression: "window" });
    const { listeners } = await session.ask("DOMDebugger.getEventListeners", { objectId: result.objectId! });
    const names = await this.#window.evaluate<string[]>("Object.keys(devtools).sort()");
    return { names, listeners: listeners.map(({ type }) => type).sort() };
  }

  async #switchAll(isOn: boolean): Promise<void> {
    await this.#window.evaluate(`{
      const switches = document.querySelectorAll(".zrv-devtools-plugins > li > label input:not(:disabled)");
      for (const input of switches) if (input.checked !== ${isOn}) input.click();
    }`);
  }
}
