import { logger, observable, service } from "@zorvy/signals";
import type { ModelTreeNode } from "@zorvy/zizove";
import type { EquationLayout } from "./PageLayout.ts";

const loaders = {
  autofit: () => import("./autofit/fillToFit.ts"),
  lineBreaking: () => import("linebreak"),
};

/**
 * The parts of the layout that hardly a document needs. The pages are laid out without them, and anew when one has
 * come.
 */
export class LayoutExtras {
  /** Without it, all equations are written in one line. */
  @observable.ref accessor layOutEquation: ((equation: ModelTreeNode) => EquationLayout) | undefined;
  @observable.ref accessor autofit: typeof import("./autofit/fillToFit.ts") | undefined;
  /** Without it, a line may end between any two ideographs. */
  @observable.ref accessor lineBreaking: typeof import("linebreak") | undefined;
  readonly #loads = new Map<keyof typeof loaders, Promise<void>>();

  /** Observed. One of these is another after each change. */
  get present(): unknown[] {
    return [this.layOutEquation, this.autofit, this.lineBreaking];
  }

  /** Loads a part at the first call, and after a failure at the next one. */
  load(part: keyof typeof loaders): void {
    if (!this.#loads.has(part)) this.#loads.set(part, this.#load(part));
  }

  /** Resolves when the parts are there for which the pages have asked, or can't be loaded. */
  async whenLoaded(): Promise<void> {
    await Promise.all(this.#loads.values());
  }

  async #load(part: keyof typeof loaders): Promise<void> {
    try {
      Object.assign(this, { [part]: await loaders[part]() });
    } catch (error) {
      this.#loads.delete(part);
      logger.error(`Unable to load a part of the layout: ${part}`, "mapper", { error });
    }
  }
}

export const layoutExtras = service(LayoutExtras);
