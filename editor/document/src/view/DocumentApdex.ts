/*
 * Reports loading and editing times to the shared `apdex`. On start it registers the thresholds,
 * then watches the document view for the first rendered pages, and the command manager for changes
 * to the model. Loading is timed at the first render but reported only once the layout is
 * complete, because the key depends on the number of pages.
 */
import { apdex, appStore } from "@zorvy/editor-shared";
import { Initable, service, when } from "@zorvy/signals";
import { toResult } from "@zorvy/utils";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { documentView } from "./DocumentView.ts";

/**
 * The load keys end in what `sizeBucket` returns, and `eventKeyOf` may only return keys from here,
 * so renaming one means changing both places.
 */
const thresholds = {
  "document.load.small": 2000,
  "document.load.medium": 3500,
  "document.load.large": 5000,
  "editing.textInput": 50,
  "editing.textDelete": 50,
  "editing.paste": 500,
  "editing.undo": 200,
  "editing.redo": 200,
  "search.find": 500,
  "content.upload-image": 3000,
  "content.upload-image-parallel": 5000,
  "cogniva.generate": 5000,
  "cogniva.fix": 5000,
  "cogniva.effect": 5000,
};

/** Measures how long the user waits for the first page, and for each of the most common edits. */
export class DocumentApdex extends Initable {
  override init(): void {
    super.init();
    apdex.registerApdexConfig({
      thresholds,
      // Functions, so that the page count is read when the metadata is wanted; at `init` there may
      // be no layout yet.
      metadata: () => ({ sizeBucket: sizeBucket(), pageCount: pageCount() }),
      subscribeAfterRender: (callback) => documentView.pages?.afterRender.once(callback),
    });
    this.#rateLoading();
    this.onDestroy(apdex.followInput());
    // Changes without a key, such as formatting by a command with no `nature`, aren't measured.
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      const key = eventKeyOf(change);
      if (key) apdex.reportInputAfterRender(key);
    });
  }

  #rateLoading(): void {
    const report = (duration: number, succeeded: boolean) =>
      apdex.report(`document.load.${sizeBucket()}`, duration, { succeeded });
    when(
      () => documentView.pages !== undefined || appStore.isDeadlocked,
      () => {
        // Without pages, the condition was met by a deadlock. The page count is then 0, so the
        // failure is reported as `document.load.small`.
        if (!documentView.pages) return report(performance.now(), false);
        documentView.pages.afterRender.once(async () => {
          const duration = performance.now();
          // The size of the document is only known then.
          await when(() => documentView.builder !== undefined || appStore.isDeadlocked);
          // The deadlock is checked first because `whenLaidOut` needs a builder, which may not
          // exist in that case. A layout that fails is reported with the same duration, but as not
          // succeeded.
          const isWhole = !appStore.isDeadlocked && (await toResult(documentView.whenLaidOut())).ok;
          report(duration, isWhole);
          apdex.announce("document-rendering-finished");
        });
      },
    );
  }
}

export const documentApdex = service(DocumentApdex);

/**
 * The origin is checked first, so undoing some typing counts as `editing.undo`. Any `nature` other
 * than typing counts as deleting, and the action name matters only when there is no `nature`.
 */
function eventKeyOf({ origin, options }: CommittedChange): keyof typeof thresholds | undefined {
  if (origin === "undo" || origin === "redo") return `editing.${origin}`;
  if (options?.nature) return options.nature === "typing" ? "editing.textInput" : "editing.textDelete";
  return options?.actionName.startsWith("paste") ? "editing.paste" : undefined;
}

function pageCount(): number {
  return documentView.builder?.layout.pages.length ?? 0;
}

/**
 * Both limits are inclusive: 10 pages are small, 11 and 100 are medium, 101 are large. A missing
 * layout counts as small.
 */
function sizeBucket(): "small" | "medium" | "large" {
  const count = pageCount();
  return count <= 10 ? "small" : count <= 100 ? "medium" : "large";
}
