/*
 * Renders the print settings as form controls and passes edits straight to printSnapshotService,
 * which holds them; the component has no state of its own. Rendering reads the merged settings
 * from the service, an edit sends the changed field back, and the observer renders again with the
 * result. The values shown are those of the active sheet with the user's choices on top, even when
 * several sheets are printed.
 */
import { Checkbox, RadioGroup, Select } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import { printSnapshotService } from "./PrintSnapshotService.ts";
import { marginPresets, type PrintParameters, paperSizes, printParametersOf } from "./printParameters.ts";

/** The print settings. Changes update the preview at once. */
export const PrintParametersPanel = observer(() => {
  const { params, isLoading } = printSnapshotService;
  const change = (changes: Partial<PrintParameters>) => printSnapshotService.change(changes);
  // Each key serves as item key, message key and test ID. The generic parameter keeps the literal
  // types, so that onChange receives a setting's own union and not a plain string.
  const named = <Key extends Parameters<typeof t>[0]>(keys: readonly Key[]) =>
    keys.map((itemKey) => ({ itemKey, label: t(itemKey), testId: itemKey }));
  // Taken from the sheet without the user's choices, so that "AsInFile" stays in the lists after
  // another item is chosen. With a file scale of 70%, the user can pick "Regular" and still
  // return, because change() then drops the stored choice.
  const own = printParametersOf(sheetsStore.worksheet);
  const asInFile = (wanted: string) => (wanted === "AsInFile" ? (["AsInFile"] as const) : []);
  // The page count at the end waits for loading to finish, since pages depend on loaded fonts and
  // measured sheets.
  return (
    <div className="zrv-print-parameters">
      <RadioGroup
        label={t("print_area")}
        items={named(["this_sheet", "selection", "all_sheets"])}
        selectedKey={params.printArea}
        onChange={(printArea) => change({ printArea })}
      />
      <Select
        label={t("scale")}
        testId="print-scale"
        items={named(["Regular", "AllColsOnPage", "AllRowsOnPage", "WholeSheetOnPage", ...asInFile(own.scale)])}
        selectedKey={params.scale}
        onChange={(scale) => change({ scale })}
      />
      <RadioGroup
        label={t("orientation")}
        view="segments"
        items={named(["portrait", "landscape"])}
        selectedKey={params.orientation}
        onChange={(orientation) => change({ orientation })}
      />
      <Select
        label={t("paper_size")}
        items={(Object.keys(paperSizes) as PrintParameters["paperSize"][]).map((itemKey) => ({
          itemKey,
          label: itemKey[0]!.toUpperCase() + itemKey.slice(1),
        }))}
        selectedKey={params.paperSize}
        onChange={(paperSize) => change({ paperSize })}
      />
      <Select
        label={t("margins")}
        items={named([...(Object.keys(marginPresets) as (keyof typeof marginPresets)[]), ...asInFile(own.pageMargins)])}
        selectedKey={params.pageMargins}
        onChange={(pageMargins) => change({ pageMargins })}
      />
      <Checkbox
        label={t("grid_lines")}
        isSelected={params.isGridLinesVisible}
        onChange={(isGridLinesVisible) => change({ isGridLinesVisible })}
      />
      {!isLoading && <p data-testid="print-page-count">{t("count", { count: printSnapshotService.pages.length })}</p>}
    </div>
  );
});
