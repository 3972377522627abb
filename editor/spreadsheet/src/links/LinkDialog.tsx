import { LinkEditor, type LinkValue, type MenuItem, modalStore } from "@zorvy/design-system";
import { readAddress } from "@zorvy/editor-shared/links";
import { absoluteReferenceText } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import { displayedTextAt, type Hyperlink, isVisibleDefinedName, setHyperlink } from "@zorvy/sheet-operations";
import { useEffect, useState } from "react";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { findRange } from "../selection/goToRange.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { TrackedCells } from "../selection/TrackedCells.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { currentLink } from "./linkActions.ts";
import { t } from "./messages.ts";

/** The prefix of addresses that refer to a position in the workbook. */
const PLACE_MARK = "#";

type Place = MenuItem & { readonly label: string };

/** Adds a link to the selected cells, or edits that of the active cell. */
export function LinkDialog() {
  const [{ value, cells, present }] = useState(readLink);
  useEffect(() => cells.stop, [cells]);
  const [places] = useState(() => listPlaces(value.placeKey));
  const apply = ({ text = "", address, placeKey }: LinkValue) => {
    modalStore.closeModal();
    const isSame = address === value.address && placeKey === value.placeKey;
    const location = address?.startsWith(PLACE_MARK) ? address.slice(PLACE_MARK.length) : placeKey;
    const link: Hyperlink = isSame ? present! : location ? { location } : { target: address! };
    const label = places.find(({ itemKey }) => itemKey === placeKey)?.label;
    // The cell always gets text: a link on an empty cell would be invisible, and the old address as text would be
    // misleading.
    const words = (text !== value.address && text) || (label ?? location ?? address?.replace(/^mailto:/, ""));
    const isRenamed = value.text !== undefined && words !== value.text;
    if (isSame && !isRenamed) return;
    const path = cells.require(address);
    if (!path) return;
    changeCells("SetLink", [path], (context) => setHyperlink(context, path, link, isRenamed ? words : undefined));
  };
  return <LinkEditor value={value} placeLabel={t("place")} places={places} readAddress={readTyped} onApply={apply} />;
}

/** Parses an address outside the workbook, or a cell or name within it. */
function readTyped(typed: string): string | undefined {
  const place = typed.trim().replace(/^#/, "");
  return readAddress(typed) ?? (place && findRange(place) ? PLACE_MARK + place : undefined);
}

function readLink(): { value: LinkValue; cells: TrackedCells; present?: Hyperlink } {
  const { model } = commandManager;
  const sheet = sheetsStore.activeSheetIndex;
  const { activeCell, isOneCellSelected, selection } = selectionStore;
  const current = currentLink();
  const found = current?.isFormula ? undefined : current;
  const range = found?.range ?? (isOneCellSelected ? activeCell : selection);
  const cell: CellPath = [sheet, activeCell[0], activeCell[1]];
  const { t: type = "n", v, f } = model.worksheet[sheet]!.sheetData.cell(cell[1], cell[2]) ?? {};
  // Numbers and formulas must not be replaced by the text of the link.
  const isText = !f && (!v || type === "s" || type === "str" || type === "inlineStr");
  const text = isOneCellSelected && isText ? displayedTextAt(model, cell, getLocale()) : undefined;
  const leadsTo = found?.address ? { address: found.address } : { placeKey: found?.link.location };
  return { value: { text, ...leadsTo }, cells: new TrackedCells(range), present: found?.link };
}

/** Returns the sheets and names of the workbook, preceded by the current target of the link if it isn't one of them. */
function listPlaces(present: string | undefined): Place[] {
  const sheets = sheetsStore.sheets.flatMap(({ name = "" }, index): Place[] =>
    sheetsStore.canShow(index) ? [{ itemKey: absoluteReferenceText(name, [0, 0, 0, 0]), label: name }] : [],
  );
  const names = commandManager.model.workbook.definedNames.definedName
    .filter(isVisibleDefinedName)
    .flatMap(({ name = "" }): Place[] => (findRange(name) ? [{ itemKey: name, label: name }] : []));
  const places = [...sheets, ...names];
  const isListed = !present || places.some(({ itemKey }) => itemKey === present);
  return isListed ? places : [{ itemKey: present, label: present }, ...places];
}
