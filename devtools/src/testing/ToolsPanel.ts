import type { DrivenWindow } from "@zorvy/main/testing";

/** The list of plugins in a window whose tools are on. */
export class ToolsPanel {
  readonly #window: DrivenWindow;

  private constructor(window: DrivenWindow) {
    this.#window = window;
  }

  static async open(window: DrivenWindow): Promise<ToolsPanel> {
    await window.click(`.zrv-devtools-launchers [aria-label="Developer tools"]`);
    await window.click('.zrv-devtools-window [role="tab"]:last-child');
    return new ToolsPanel(window);
  }

  /** Clicks the button or the switch with just these words. */
  async click(words: string): Promise<void> {
    await this.#window.waitFor(`(() => {
      const things = [...document.querySelectorAll(".zrv-devtools-plugins :is(button, label)")];
      const wanted = things.find(({ textContent }) => textContent === ${JSON.stringify(words)});
      wanted?.setAttribute("data-wanted", "");
      return !!wanted && !wanted.disabled;
    })()`);
    await this.#window.click("[data-wanted]");
    await this.#window.evaluate(`document.querySelector("[data-wanted]")?.removeAttribute("data-wanted")`);
  }
}
