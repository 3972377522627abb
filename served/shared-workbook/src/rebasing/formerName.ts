import { type FormulaReference, isSameName } from "@zorvy/formulas";
import { type EditInstruction, SheetOp, type UpdateElement } from "@zorvy/instructions";
import { type SpreadsheetModel, valueAt } from "@zorvy/workbook";

/** Gives a defined name or a table's column another name. Formulas that other users write at that moment call it by the `former` one. */
export type Naming = UpdateElement & {
  readonly v: string;
  readonly former: string;
  /** The name of the table that has the column. */
  readonly table?: string;
};

const NAMED =
  /^(workbook,definedNames,definedName|worksheet,\d+,tableParts,tablePart,\d+,table,tableColumns,tableColumn),\d+$/;

export function isNaming(step: EditInstruction): step is Naming {
  return "former" in step;
}

/** Lets a bundle for a workbook say the former names of what it names, where these say by themselves what a formula means. */
export function withFormerNames(
  model: SpreadsheetModel,
  bundle: readonly EditInstruction[],
): readonly EditInstruction[] {
  return bundle.some(namesItem) ? bundle.map((step) => withFormerName(model, bundle, step)) : bundle;
}

function namesItem(step: EditInstruction): step is UpdateElement & { readonly v: string } {
  return (
    step.t === SheetOp.UpdateElement &&
    step.prop === "name" &&
    typeof step.v === "string" &&
    NAMED.test(step.path.join())
  );
}

function withFormerName(model: SpreadsheetModel, bundle: readonly EditInstruction[], step: EditInstruction) {
  if (!namesItem(step)) return step;
  const { path } = step;
  const list = path.slice(0, -1);
  const items = valueAt(model, list) as readonly { readonly name?: string }[] | undefined;
  const former = items?.[Number(path.at(-1))]?.name;
  if (!former || items!.filter(({ name }) => isSameName(name, former)).length > 1) return step;
  // Two columns may trade names, and the items may have been counted anew.
  const isUnclear = bundle.some((other) => {
    if (other === step || !`${other.path}`.startsWith(`${list}`)) return false;
    return namesItem(other)
      ? `${other.path}` === `${path}` || isSameName(other.v, former)
      : other.t !== SheetOp.UpdateElement;
  });
  if (isUnclear) return step;
  const table = path[0] === "worksheet" && (valueAt(model, path.slice(0, 6)) as { displayName?: string }).displayName;
  return { ...step, former, ...(table && { table }) };
}

/** The same behind a step that may have named the item, too. */
export function behindNaming<Step extends EditInstruction>(step: Step, other: EditInstruction): Step {
  const isSame = isNaming(step) && namesItem(other) && `${step.path}` === `${other.path}`;
  return isSame ? { ...step, former: other.v } : step;
}

export function withoutFormerName<Step extends EditInstruction>(step: Step): Step {
  if (!isNaming(step)) return step;
  const { former: _, table: __, ...plain } = step;
  return plain as Step;
}

/** What takes the new name away again. */
export function reverseNaming(step: Naming): Naming {
  return { ...step, v: step.former, former: step.v };
}

/** What becomes of a reference. */
export function followNaming({ v, former, table }: Naming): (reference: FormulaReference) => FormulaReference {
  return (reference) => {
    if (reference.workbook !== undefined) return reference;
    if (table === undefined)
      return reference.kind === "name" && isSameName(reference.name, former) ? { ...reference, name: v } : reference;
    if (reference.kind !== "table" || !isSameName(reference.table, table)) return reference;
    const columns = reference.columns.map((column) => (isSameName(column, former) ? v : column));
    return { ...reference, columns };
  };
}
