/*
 * Adds a print button to the settings and a `print` function for scripts. Both use the same task,
 * which renders the document through the function given by the caller and hands the file to the
 * export service.
 */
import { Button, Switch } from "@zorvy/design-system";
import { exportService } from "@zorvy/editor-shared";
import { observable } from "@zorvy/signals";
import { documentName } from "../../files/documentName.ts";
import { definePlugin, type Plugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { TaskStatus } from "../../tasks/TaskStatus.ts";
import { TaskToggleSet } from "./TaskToggleSet.ts";

/** Renders the document as a PDF file. Returns `undefined` if the signal was aborted. */
type Render = (title: string, signal: AbortSignal) => Promise<Blob | undefined>;

/** Saves the document as a PDF file, without the dialogs that users see. */
export function pdfPlugin(render: Render): Plugin {
  return definePlugin({
    id: "core.pdf",
    meta: { title: "PDF", description: "Печать документа в PDF: `devtools.pdf`.", order: 170 },
    init({ expose, addSettings, signal }) {
      // One task per plugin start, so the button and the exposed function share its status and
      // can't print at the same time.
      const task = new PdfTask(render, signal);
      const toggles = new TaskToggleSet();
      expose("pdf", { print: () => task.print() });
      addSettings(() => (
        <>
          <ActionRow status={task.status}>
            <Button isDisabled={task.printing} onClick={() => void task.print()}>
              Print
            </Button>
          </ActionRow>
          {toggles.list.map(({ key, enabled }) => (
            <Switch key={key} label={key} isSelected={enabled} onChange={(on) => toggles.toggle(key, on)} />
          ))}
        </>
      ));
    },
  });
}

class PdfTask {
  readonly status = new TaskStatus();
  /**
   * Observable, so that the settings disable the button while a file is being made.
   */
  @observable.ref accessor printing = false;
  readonly #render: Render;
  readonly #signal: AbortSignal;

  constructor(render: Render, signal: AbortSignal) {
    this.#render = render;
    this.#signal = signal;
  }

  async print(): Promise<void> {
    // A second call returns at once, without waiting for the run in progress. The flag is set
    // before the first `await`, so no other call can slip in between.
    if (this.printing) return;
    this.printing = true;
    await this.status.run("pdf.print", async () => {
      const name = documentName(".pdf");
      // The name serves as both the title and the file name. An aborted rendering gives no file,
      // and then nothing is exported.
      const file = await this.#render(name, this.#signal);
      if (file) await exportService.execute(name, async () => file);
    });
    this.printing = false;
  }
}
