import { type DrivenWindow, waitFor } from "@zorvy/main/testing";

/** The list of plugins in a window whose tools are on. */
export class ToolsPanel {
  readonly #window: DrivenWindow;

  private constructor(window: DrivenWindow) {
    this.#window = window;
  }

  static async open(window: DrivenWindow): Promise<ToolsPanel> {
    // It may be open from an earlier page; then the button that opens it is away.
    await window.click(`:is(.zrv-devtools-launchers [aria-label="Developer tools"], .zrv-devtools-window h2)`);
    // The other tabs may still be coming, and move this one from under the pointer.
    await window.waitFor(`(() => {
      document.querySelector('.zrv-devtools-window [role="tab"]:last-child')?.click();
      return !!document.querySelector(".zrv-devtools-plugins");
    })()`);
    return new ToolsPanel(window);
  }

  /** Shows another tab, whose things are clicked from then on. */
  async show(tab: string): Promise<void> {
    await this.#window.click(`[role="tab"][data-testid="${tab}"]`);
  }

  /** Clicks the button or the switch with just these words, again if a plugin that came has moved it away meanwhile. */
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
      // The click may have loaded another page.
      return this.#window.evaluate(`!document.querySelector("[data-wanted]")`).catch(() => true);
    });
  }

  /** Whether the switch with just these words is on. */
  isOn(words: string): Promise<boolean | undefined> {
    return this.#window.evaluate(`(() => {
      const labels = [...document.querySelectorAll(".zrv-devtools-page label")];
      return labels.find(({ textContent }) => textContent === ${JSON.stringify(words)})?.control.checked;
    })()`);
  }

  async switchAllOn(): Promise<void> {
    await this.#switchAll(true);
  }

  /** All that can be, and waits until they are. */
  async switchAllOff(): Promise<void> {
    await this.#switchAll(false);
    await this.#window.waitFor(`!document.querySelector(".zrv-devtools-plugin-settings")`);
  }

  /** What plugins leave behind unless they clean up: names on the console, and the types of the window's listeners. */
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
