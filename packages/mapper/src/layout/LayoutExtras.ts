import { logger, observable, service } from "@zorvy/signals";
import type { ModelTreeNode } from "@zorvy/zizove";
import type { FormulaLayout } from "./PageLayout.ts";

/** The parts of the layout that hardly a document needs. The pages are laid out without them, and anew when one has come. */
export class LayoutExtras {
  /** Without it, all formulas are written in one line. */
  @observable.ref accessor layOutFormula: ((formula: ModelTreeNode) => FormulaLayout) | undefined;
  @observable.ref accessor autofit: typeof import("./autofit/fillToFit.ts") | undefined;

  /** Observed. One of these is another after each change. */
  get present(): unknown[] {
    return [this.layOutFormula, this.autofit];
  }

  async loadAutofit(): Promise<void> {
    try {
      this.autofit = await import("./autofit/fillToFit.ts");
    } catch (error) {
      logger.error("Unable to load autofit", "mapper", { error });
    }
  }
}

export const layoutExtras = service(LayoutExtras);
