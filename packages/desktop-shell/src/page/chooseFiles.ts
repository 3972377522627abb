import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";

/** The extensions of the files that a page accepts, and whether it accepts several. */
export interface FileChoiceRequest {
  extensions: string[];
  multiple: boolean;
}

/**
 * Shows the desktop's dialog when a page asks for files. On Linux, the browser's own dialog isn't that of the desktop:
 * it ignores files chosen by double click, and uses another language.
 */
export function chooseFiles(session: DevtoolsSession, choose: (request: FileChoiceRequest) => Promise<string[]>): void {
  const answer = async (backendNodeId: number, multiple: boolean) => {
    const { object } = await session.ask("DOM.resolveNode", { backendNodeId });
    const run = (functionDeclaration: string) =>
      session.ask("Runtime.callFunctionOn", { objectId: object.objectId, functionDeclaration, returnByValue: true });
    const accepted: string = (await run("function () { return this.accept; }")).result.value;
    const extensions = accepted.split(",").flatMap((word) => /^\.(.+)/.exec(word.trim())?.[1] ?? []);
    const files = await choose({ extensions, multiple });
    if (files.length) await session.ask("DOM.setFileInputFiles", { files, backendNodeId });
    else await run(`function () { this.dispatchEvent(new Event("cancel", { bubbles: true })); }`);
  };
  session.on("Page.fileChooserOpened", ({ backendNodeId, mode }) => {
    // The page may close while the dialog is open.
    if (backendNodeId) answer(backendNodeId, mode === "selectMultiple").catch(() => {});
  });
  session.tell("Page.setInterceptFileChooserDialog", { enabled: true });
}
