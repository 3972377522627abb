import type { Box } from "@zorvy/graphics";
import { type ChartText, type SelectedDrawing, titleBoxOf } from "@zorvy/grid";
import { Initable, observable, reaction, runInAction, service } from "@zorvy/signals";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { chartSettingsStore } from "./ChartSettingsStore.ts";

export const MAX_TITLE_LENGTH = 255;

/** The title of the selected chart. One click selects it, a second one edits it in place. */
export class ChartTitleStore extends Initable {
  @observable accessor state: "idle" | "selected" | "editing" = "idle";
  /** The container over the chart, aligned with its corner. */
  readonly element = document.createElement("div");

  override init(): void {
    super.init();
    reaction(
      () => `${drawingsStore.selectedDrawing?.sheetId} ${drawingsStore.selectedDrawing?.anchorIndex} ${!this.title}`,
      () => this.leave(),
    );
  }

  get title(): ChartText | undefined {
    return drawingsStore.selectedDrawing && chartSettingsStore.chart?.options.title;
  }

  /** In pixels at zoom 1, relative to the corner of the chart. */
  get box(): Box | undefined {
    const { title } = this;
    return title && titleBoxOf(title, drawingsStore.selected!.position.width);
  }

  get shown(): Pick<SelectedDrawing, "titleEditor" | "hidesTitle"> | undefined {
    return this.state === "idle" ? undefined : { titleEditor: this.element, hidesTitle: this.state === "editing" };
  }

  click(): void {
    if (this.state === "idle") this.#enter("selected");
    else this.edit();
  }

  edit(): void {
    this.#enter("editing");
  }

  leave(): void {
    this.#enter("idle");
  }

  #enter(state: ChartTitleStore["state"]): void {
    runInAction(() => (this.state = state));
  }
}

export const chartTitleStore = service(ChartTitleStore);
