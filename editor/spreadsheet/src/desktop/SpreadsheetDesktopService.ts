import { DocumentKind } from "@zorvy/constants";
import { type EncodedPackage, packPart } from "@zorvy/core-contracts";
import {
  AppLoadingState,
  appStore,
  type CapturedDocument,
  DesktopService,
  runInLongSlices,
  runInSlices,
  type TrackedDocument,
} from "@zorvy/editor-shared";
import { logger } from "@zorvy/signals";
import { assertIsDefined, sleep, unwrap, VError } from "@zorvy/utils";
import { SpreadsheetPackage, unpackWorkbook } from "@zorvy/workbook";
import { calculationStore } from "../calculation/CalculationStore.ts";
import { editedWorkbook, formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";

/** Opens workbooks, and writes them back into their packages. */
export class SpreadsheetDesktopService extends DesktopService {
  #package: SpreadsheetPackage | undefined;

  constructor() {
    super(DocumentKind.XLS);
  }

  protected override async open(): Promise<TrackedDocument> {
    const answer = await this.loadTimingMarks.receive(() => this.conversion.request("openSpreadsheet", null));
    if (!answer.ok) appStore.initError = "DOWNLOAD_FAILED";
    const pieces = unwrap(answer, (reason) => new VError(`The workbook can't be read: ${reason}`));
    appStore.appLoadingState = AppLoadingState.Chunks;
    const { model, source } = await runInLongSlices(unpackWorkbook(pieces)).catch((error) => {
      appStore.initError = "TRANSFORMATOR_FAILED";
      throw error;
    });
    this.#package = new SpreadsheetPackage(model, source);
    commandManager.load(model);
    await gridDataStore.loadFont();
    this.loadTimingMarks.mark("spreadsheetModelReady");
    logger.info("The workbook is in its page", "desktop", { additional: { time: Date.now() } });
    return editedWorkbook;
  }

  /**
   * No edit changes the model that this begins with, so nothing ever has to hold still or begin again. Parts leave the page
   * packed: the XML of a large sheet would be too much for one message.
   */
  protected override async capture(): Promise<CapturedDocument> {
    await calculationStore.finish();
    formulaBarStore.completeEdit();
    // Or a change that completes the last one would count as saved.
    commandManager.finishGrouping();
    const { model, currentPoint: point } = commandManager;
    assertIsDefined(this.#package, "There is no package yet");
    const snapshot: EncodedPackage = Object.create(null);
    for (const [path, part] of Object.entries(await runInSlices(this.#package.fromModelDeferred(model)))) {
      snapshot[path] = Symbol.iterator in part ? await packPart(part) : part;
    }
    // Joining the last part and making a message of it would be too much for one task.
    await sleep(0);
    return { snapshot, assets: [], point };
  }
}
