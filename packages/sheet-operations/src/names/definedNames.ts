import { isSameName } from "@zorvy/formulas";
import { ok, type Result } from "@zorvy/utils";
import type { DefinedNameNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { applyReferenceChange } from "../following/applyReferenceChange.ts";
import { EditedField } from "../following/EditedField.ts";
import type { ReferenceChange } from "../following/ReferenceChange.ts";
import { findDefinedName, findDefinedNames } from "../references/findDefinedName.ts";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";

const NAMES = ["workbook", "definedNames", "definedName"];

/** Identifies a defined name. Without `sheetIndex`, it belongs to the whole workbook. */
export interface NameKey {
  readonly name: string;
  readonly sheetIndex?: number;
}

export interface NameFields {
  /** The definition: a formula without its "=". */
  readonly ref: string;
  readonly comment?: string;
  readonly hidden?: boolean;
}

type NameFault =
  | "defined-name-required"
  | "defined-name-too-long"
  | "defined-name-begins-wrong"
  | "defined-name-has-signs"
  | "defined-name-reserved"
  | "name-taken";
type Named = Result<undefined, NameFault>;

/** Adds a defined name. Names can't only differ in case, because other programs report a file with both as damaged. */
export function addDefinedName(
  context: InstructionContext,
  { name, sheetIndex, ref, ...fields }: NameKey & NameFields,
): Named {
  const fault = faultOf(name);
  if (fault) return refuse(fault);
  if (ownName(context.model, { name, sheetIndex }) || isTableName(context.model, name)) return refuse("name-taken");
  context.append(NAMES, { name, localSheetId: sheetIndex, ...fields, v_: ref });
  return ok();
}

/**
 * Changes the given fields of a name. If `sheetIndex` is present but `undefined`, the name becomes that of the whole
 * workbook.
 */
export function updateDefinedName(
  context: InstructionContext,
  key: NameKey,
  updates: Partial<NameFields> & Pick<NameKey, "sheetIndex">,
): Result<undefined, "name-taken"> {
  const definition = definitionOf(context, key);
  if (!definition) return ok();
  if ("sheetIndex" in updates && updates.sheetIndex !== key.sheetIndex) {
    if (ownName(context.model, { name: key.name, sheetIndex: updates.sheetIndex })) return refuse("name-taken");
    definition.at("localSheetId").set(updates.sheetIndex);
    // Sets the unchanged name again. If another user adds the same name to the sheet at the same time, this makes the
    // conflict visible.
    context.update(definition.path, "name", definition.value.name);
  }
  if (updates.ref !== undefined) definition.at("v_").set(updates.ref);
  if (updates.comment !== undefined) definition.at("comment").set(updates.comment || undefined);
  if (updates.hidden !== undefined) definition.at("hidden").set(updates.hidden || undefined);
  return ok();
}

/** Removes a name. Formulas with the name stay unchanged, and work again if it is added again. */
export function removeDefinedName(context: InstructionContext, key: NameKey): void {
  definitionOf(context, key)?.remove();
}

/**
 * Renames a defined name, also in all formulas. The new name can't hide another name on a sheet, or be hidden by one.
 */
export function renameDefinedName(context: InstructionContext, key: NameKey, newName: string): Named {
  const definition = definitionOf(context, key);
  if (!definition || definition.value.name === newName) return ok();
  const fault = faultOf(newName);
  if (fault) return refuse(fault);
  const { model } = context;
  const clashes = ({ localSheetId }: DefinedNameNode) =>
    key.sheetIndex === undefined || localSheetId === undefined || localSheetId === key.sheetIndex;
  const isTaken = !isSameName(newName, key.name) && findDefinedNames(model, newName).some(clashes);
  if (isTaken || isTableName(model, newName)) return refuse("name-taken");
  applyReferenceChange(context, nameRenaming(model, key, newName));
  definition.at("name").set(newName);
  return ok();
}

/** Returns the change of references when a defined name is renamed. */
function nameRenaming(model: SpreadsheetModel, { name, sheetIndex }: NameKey, newName: string): ReferenceChange {
  return {
    reference(old, [ownSheet]) {
      // Charts refer to their own workbook as "[0]".
      if (old.kind !== "name" || !isSameName(old.name, name) || (old.workbook && old.workbook !== "[0]")) return old;
      const sheet = old.reference ? sheetIndexByName(model, old.reference) : old.workbook ? undefined : ownSheet;
      const meant = findDefinedName(model, name, sheet);
      return meant && meant.localSheetId === sheetIndex ? { ...old, name: newName } : old;
    },
  };
}

const MAX_NAME_LENGTH = 255;

/** Returns the reason why a string can't be a name, regardless of other names. */
function faultOf(name: string): NameFault | undefined {
  if (!name.trim()) return "defined-name-required";
  if (name.length > MAX_NAME_LENGTH) return "defined-name-too-long";
  if (!/^[\p{L}_\\]/u.test(name)) return "defined-name-begins-wrong";
  if (!/^[\p{L}\p{M}\p{N}_.\\?]+$/u.test(name)) return "defined-name-has-signs";
  // A name can't look like a value or a cell reference in A1 or R1C1 notation, even outside the grid.
  const readsAsOther = /^([A-Z]{1,3}\d+|R\d*|C\d*|R\d*C\d*|TRUE|FALSE)$/i.test(name);
  return readsAsOther ? "defined-name-reserved" : undefined;
}

function isTableName({ worksheet }: SpreadsheetModel, name: string): boolean {
  return worksheet.some((sheet) =>
    sheet?.tableParts.tablePart.some(({ table }) => isSameName(table?.displayName, name)),
  );
}

function ownName(model: SpreadsheetModel, { name, sheetIndex }: NameKey): DefinedNameNode | undefined {
  return findDefinedNames(model, name).find(({ localSheetId }) => localSheetId === sheetIndex);
}

function definitionOf(
  context: InstructionContext,
  { name, sheetIndex }: NameKey,
): EditedField<DefinedNameNode> | undefined {
  const index = context.model.workbook.definedNames.definedName.findIndex(
    (own) => own.localSheetId === sheetIndex && isSameName(own.name, name),
  );
  return index < 0 ? undefined : new EditedField(context, [...NAMES, index]);
}
