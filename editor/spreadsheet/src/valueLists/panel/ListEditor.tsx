/*
 * Shows the side panel for creating or changing a validation rule. The fields read the form from
 * the draft store and write each change back to it, so the panel holds no state of its own. While
 * it is mounted, it also registers the draft as the preview of `valueListStore`, from which the
 * model with the unsaved rule is computed. Saving and cancelling go through the draft store and
 * then move the focus away from the panel.
 */
import { PanelForm, RadioGroup, Typography } from "@zorvy/design-system";
import { actionTable, documentFocus } from "@zorvy/editor-shared";
import type { ListView } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { RangeField } from "../../fields/RangeField.tsx";
import { rangePickStore } from "../../fields/RangePickStore.ts";
import { describeValidation } from "../describeValidation.ts";
import { valueListStore } from "../ValueListStore.ts";
import { ItemsField } from "./ItemsField.tsx";
import type { ListForm } from "./ListForm.ts";
import { t } from "./messages.ts";
import { SourceColors } from "./SourceColors.tsx";
import { validationDraftStore as draft } from "./ValidationDraftStore.ts";

/** The editor for a drop-down list. The sheet shows a preview until it is saved. */
export const ListEditor = observer(() => {
  // `validation` is the rule being edited. It is undefined for a new one, which decides the title;
  // a form of the kind "other" must have it, as its description is read from there.
  const { form, faults, validation } = draft;
  // Registered once, since the function asks the draft store anew whenever it is called. The
  // cleanup matters: with the preview left in place, `modelWithDraft` would go on applying the
  // draft after the panel has closed.
  useEffect(() => {
    valueListStore.preview = (context) => draft.preview(context);
    return () => {
      valueListStore.preview = undefined;
    };
  }, []);
  return (
    <PanelForm title={t(validation ? "edit_rule" : "new_rule")} onSave={save} onCancel={cancel}>
      <RangeField
        label={t("cells")}
        testId="validation-cells"
        value={form.paths}
        error={faults.paths && t(faults.paths)}
        onChange={(paths) => {
          draft.change({ paths });
          actionTable.count("DataValidationChangeValidationArray", "Sidebar");
        }}
      />
      {form.kind === "other" ? (
        <>
          <Typography>{describeValidation(validation!.node)}</Typography>
          <Typography as="p" color="secondary">
            {t("only_cells")}
          </Typography>
        </>
      ) : (
        <ListFields form={form} />
      )}
    </PanelForm>
  );
});

/** The names of the view types in the usage statistics. */
const VIEW_NAMES: Readonly<Record<ListView, string>> = {
  chip: "DataValidationSelectChipStyle",
  arrow: "DataValidationSelectArrowStyle",
  text: "DataValidationSelectTextStyle",
};

/**
 * The fields for rules that are lists. The kind of the form decides between a source range and
 * written items, and the view type applies to both.
 */
const ListFields = observer(({ form }: { form: ListForm }) => {
  const { faults } = draft;
  return (
    <>
      <RadioGroup<"items" | "cells">
        label={t("values")}
        view="row"
        items={[
          { itemKey: "items", label: t("written"), testId: "values-written" },
          { itemKey: "cells", label: t("from_cells"), testId: "values-from-cells" },
        ]}
        selectedKey={form.kind === "cells" ? "cells" : "items"}
        onChange={(kind) => draft.change({ kind })}
      />
      {form.kind === "cells" ? (
        <>
          <RangeField
            label={t("source")}
            testId="validation-source"
            value={form.source ? [form.source] : []}
            isWaiting={!form.source}
            error={faults.source && t(faults.source)}
            onChange={([source]) => draft.change({ source })}
          />
          {form.source && <SourceColors source={form.source} colors={form.colors} />}
        </>
      ) : (
        <ItemsField items={form.items} />
      )}
      <RadioGroup<ListView>
        label={t("view")}
        items={(["chip", "arrow", "text"] as const).map((view) => ({
          itemKey: view,
          label: t(view),
          testId: `view-${view}`,
        }))}
        selectedKey={form.view}
        onChange={(view) => {
          draft.change({ view });
          // Reports the choice under the name of its view type, so a new `ListView` also needs an
          // entry in `VIEW_NAMES`.
          actionTable.count(VIEW_NAMES[view], "Sidebar");
        }}
      />
    </>
  );
});

function save(): void {
  // Comes first, so that a range still being entered is taken over before the draft is saved.
  // `isRefused` is therefore read only after this call.
  rangePickStore.apply();
  // A refused range stops here without calling `draft.save()`. If the draft itself can't be saved,
  // the rule isn't counted either, and the focus stays where it is.
  if (rangePickStore.isRefused || !draft.save()) return;
  actionTable.count("DataValidationSaveRule", "Sidebar");
  documentFocus.focus();
}

function cancel(): void {
  // Drops the draft without applying a pending range, unlike `save`.
  draft.cancel();
  documentFocus.focus();
}
