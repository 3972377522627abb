/*
 * Runs a bundle of instructions on a document so that it takes effect as a whole or is undone. An
 * instruction normally passes through the check of a user's rights, the change of the tree, the
 * shift of secured pieces and the placeholder update, in this order. `rollbacks` is shared by
 * these steps: it collects the inverse of what has been done so far, and serves both to recover
 * from a failure and to build the undo command.
 */
import { err, ok, type Result, toError, VError } from "@zorvy/utils";
import { logFailure } from "../execution/logFailure.ts";
import { type DocumentFile, findElementByPath, isBodyPath } from "./DocumentFile.ts";
import type { DocumentInstruction, InstructionOf } from "./DocumentInstruction.ts";
import { applyPlaceholderUpdate, findPlaceholderUpdate, type PlaceholderProvider } from "./placeholders.ts";
import { assertMayEdit, replaceSecuredSection, sectionOf, shiftSecuredPieces } from "./securedPieces.ts";
import {
  changeText,
  deleteElement,
  insertElement,
  runSplitElement,
  runSplitText,
  runUnionElements,
  runUnionText,
  updateElement,
} from "./treeOperations.ts";

export interface DocumentCommand {
  readonly bundle: readonly DocumentInstruction[];
  /**
   * Not read here, but carried over to the returned command and its rollback.
   */
  readonly bundleId?: number;
}

export interface DocumentOptions {
  /**
   * When it is absent, an edit inside secured content still names the section, but no new
   * placeholder is computed for it.
   */
  readonly getPh?: PlaceholderProvider;
  /** Whether the command comes from this user, who must not change hidden content. */
  readonly isUserCommand?: boolean;
  /**
   * Leaves just the change of the tree: pieces are not shifted, placeholders are not updated, and
   * `assertMayEdit` is not called.
   */
  readonly skipSecurityProcessing?: boolean;
}

/**
 * Modifies a text document in place, either completely or not at all. Returns the rollback, and the command to send,
 * which includes the affected sections and their placeholders.
 */
export function applyDocumentBundle(
  file: DocumentFile,
  cmd: DocumentCommand,
  options: DocumentOptions = {},
): Result<{ readonly cmd: DocumentCommand; readonly rollback: DocumentCommand }, Error> {
  // A deep copy is needed because later steps assign to `c_` of the live sections or delete a
  // section from the record.
  const sections = structuredClone(file.sections);
  const bundle: DocumentInstruction[] = [];
  const rollbacks: DocumentInstruction[][] = [];
  try {
    for (const instruction of cmd.bundle) {
      if (options.skipSecurityProcessing) rollbacks.push(run(file, instruction));
      bundle.push(
        options.skipSecurityProcessing
          ? instruction
          : executeDocumentInstruction(file, instruction, options, rollbacks),
      );
    }
  } catch (error) {
    // `bundle` grows only after an instruction has succeeded, so its length is the index of the
    // failed one.
    logFailure(error, cmd, cmd.bundle[bundle.length], options.isUserCommand);
    // The newest entry comes first, but steps within an entry keep their order, since some build
    // on the one before, such as field updates after a split. Steps on `sections` are left out
    // because the copy restores them all at once.
    for (const step of rollbacks.reverse().flat()) if (step.path[0] !== "sections") run(file, step);
    file.sections = sections;
    return err(toError(error));
  }
  // Content that was hidden must not be restored by undo.
  const rollback = rollbacks
    .filter((_, at) => bundle[at]!.t !== "rss")
    .reverse()
    .flat();
  return ok({ cmd: { ...cmd, bundle }, rollback: { ...cmd, bundle: rollback } });
}

/**
 * Executes an instruction. Its rollback is added to `rollbacks` as soon as something has changed, because the
 * instruction may still fail afterwards.
 */
function executeDocumentInstruction(
  file: DocumentFile,
  { sIds, uPh, ...instruction }: DocumentInstruction,
  { getPh, isUserCommand }: DocumentOptions,
  rollbacks: DocumentInstruction[][],
): DocumentInstruction {
  if (isUserCommand) assertMayEdit(file, instruction);
  // An id without `uPh` is ignored if no section here has it. A known id without `uPh`, or `uPh`
  // without an id, is an error.
  const given = sIds?.[0] !== undefined && (uPh || sectionOf(file, sIds[0])) ? sIds[0] : undefined;
  if ((given !== undefined) !== !!uPh) throw new VError("Issue on security processing");
  // Looked up before the tree changes, so that an unknown section fails early.
  const joined = instruction.t === "ie" && sectionToJoin(file, instruction);
  // Counted before a union, because the second element's children land behind these: with 3 of
  // them, its child 0 becomes child 3.
  const childrenCount = findElementByPath(file, instruction.path)?.c_?.length;
  const own = run(file, instruction);
  rollbacks.push([
    ...own,
    ...shiftSecuredPieces(file, instruction.t === "une" ? { ...instruction, childrenCount } : instruction),
  ]);
  const { path } = instruction;
  // Added after the shift, which would otherwise move the new piece one place past its element.
  // The empty placeholder gets its content from the update below.
  if (joined) joined.c_ = [...joined.c_, { s: path, e: path, ph: { content: { phlHeights: [], objects: {} } } }];

  const [id, update] = findPlaceholderUpdate(file, instruction, own, getPh) ?? [];
  if (given !== undefined && given !== id) {
    throw new VError("Issue with sId. sId expected to be {expected}, but was {actual}", {
      additional: { expected: id, actual: given },
    });
  }
  if (id === undefined) return instruction;
  // Placeholders that came with the instruction take precedence over those computed here.
  applyPlaceholderUpdate(file, id, uPh ?? update!);
  return { ...instruction, sIds: [id], uPh: uPh ?? update };
}

/**
 * Returns the live section, so that the caller's assignment to `c_` reaches the file.
 */
function sectionToJoin(file: DocumentFile, { path, sectionId }: InstructionOf<"ie">) {
  if (sectionId === undefined) return undefined;
  if (path.length !== 1 || !isBodyPath(path)) throw new VError("SectionId supported for paragraph insert only");
  const section = sectionOf(file, sectionId);
  if (section) return section;
  throw new VError("When Insert Element, not found sectionId in sections {sectionId}", { additional: { sectionId } });
}

/**
 * Does not shift secured pieces; that is left to the caller. Inserting and deleting text both
 * become one change for `changeText`: deleting 1 character at 1 is `{ p: 1, length: 1, text: ""
 * }`.
 */
function run(file: DocumentFile, instruction: DocumentInstruction): DocumentInstruction[] {
  const { path } = instruction;
  switch (instruction.t) {
    case "ue":
      return updateElement(file, instruction);
    case "ie":
      return insertElement(file, path, instruction.content);
    case "de":
      return deleteElement(file, path);
    case "spt":
      return runSplitText(file, path, instruction.p);
    case "unt":
      return runUnionText(file, path);
    case "spe":
      return runSplitElement(file, path);
    case "une":
      return runUnionElements(file, path);
    case "is":
      return changeText(file, path, [{ p: instruction.p, length: 0, text: instruction.text }]);
    case "ds":
      return changeText(file, path, [{ p: instruction.p, length: instruction.length, text: "" }]);
    case "delta":
      return changeText(file, path, instruction.changes);
    case "rss":
      return replaceSecuredSection(file, path);
    case "me":
      throw new VError("Move element instruction is not supported yet");
    default:
      throw new VError("Instruction type is not supported: {t}", {
        additional: { t: (instruction as DocumentInstruction).t },
      });
  }
}
