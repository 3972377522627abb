import { VError } from "@zorvy/utils";
import type { WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction } from "./EditInstruction.ts";

/** Changes a draft, and answers the instructions that take the change back. After it has thrown, the draft is of no use. */
export function executeInstruction(_draft: WorkbookDraft, { t }: EditInstruction): EditInstruction[] {
  throw new VError("Instruction type is not supported: {t}", { additional: { t } });
}
