import { appStore } from "@zorvy/editor-shared";
import { repairLists } from "@zorvy/sheet-operations";
import { Initable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";

/** Repairs the drop-down lists of a workbook after loading, without an undo step. */
class ListRepair extends Initable {
  override init(): void {
    super.init();
    // Runs after all other listeners have handled the loaded workbook.
    commandManager.emitter.subscribe("afterLoad", () => queueMicrotask(() => this.#repair()));
  }

  #repair(): void {
    if (this.destroyed || appStore.isReadonly) return;
    commandManager.change({ actionName: "repairLists", skipAddToUndoManager: true }, repairLists);
  }
}

export const listRepair = service(ListRepair);
