/*
 * Shows the rules of the active sheet as sortable cards, or the editor while a draft is open.
 * `Rules` takes the rules from the store, narrows them to the selection if asked, and turns the
 * first ones into forms for the cards. Adding or opening a rule only begins a draft, which swaps
 * the list for the editor. Removing and moving change the workbook at once through `changeCells`,
 * and the observed stores then bring the new list.
 */
import {
  Button,
  EmptyPanel,
  IconButton,
  RadioGroup,
  SortableList,
  TriggerCell,
  Typography,
} from "@zorvy/design-system";
import { referenceColors } from "@zorvy/grid";
import type { RangePath } from "@zorvy/ranges";
import {
  changeConditionalFormats,
  type FormatRule,
  moveConditionalFormattingRule,
  removeConditionalFormats,
  ruleIndexOf,
} from "@zorvy/sheet-operations";
import { untracked } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useDeferredValue, useEffect, useState } from "react";
import { changeCells } from "../../editing/changeCells.ts";
import { formatRanges } from "../../fields/rangeTexts.ts";
import { sheetScene } from "../../grid/SheetScene.ts";
import { selectionStore } from "../../selection/SelectionStore.ts";
import { selectedPaths } from "../../selection/selectedPaths.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { conditionalStylesStore } from "../ConditionalStylesStore.ts";
import { t } from "./messages.ts";
import { ruleDraftStore } from "./RuleDraftStore.ts";
import { RuleEditor } from "./RuleEditor.tsx";
import { type RuleForm, ruleToForm } from "./RuleForm.ts";
import { RuleSample } from "./RuleSample.tsx";
import { ruleTitle } from "./ruleTitle.ts";
import "./RulesPanel.css";

/**
 * Also the step by which "show more" raises the limit: 200, 400, 600.
 */
const MAX_CARDS = 200;
/** The number of cards in the first render. The others are rendered deferred. */
const FIRST_CARDS = 20;

/** The list of the conditional formats by priority, or the one that is being edited. */
export const RulesPanel = observer(() => (ruleDraftStore.isOpen ? <RuleEditor /> : <Rules />));

/**
 * The scope and the limit are local state. They start anew after the editor has been open, because
 * it takes the place of this component.
 */
const Rules = observer(() => {
  const [isForSelection, setForSelection] = useState(false);
  const [limit, setLimit] = useState(MAX_CARDS);
  // The first render uses 20, and a deferred one follows with the full limit. When the limit rises
  // from 200 to 400, the 200 cards stay until the longer list is ready, so the panel keeps
  // responding.
  const shownCount = useDeferredValue(limit, FIRST_CARDS);
  const { activeSheetIndex: sheet } = sheetsStore;
  const all = conditionalStylesStore.rules;
  // The cards are the beginning of this list in the same order. That is why `onMove` can use the
  // positions of cards as indices here.
  const rules = isForSelection ? inSelection(all) : all;
  // Untracked, because each edit of a cell changes the workbook but no rule.
  const cards = untracked(() => rules.slice(0, shownCount).map((rule) => ({ rule, form: ruleToForm(sheet, rule) })));
  // Returns one path per range, with the sheet in front: on sheet 1 the range `[0, 0, 4, 0]`
  // becomes `[1, 0, 0, 4, 0]`. A rule with two ranges contributes two paths.
  const pathsOf = (changed: readonly FormatRule[]) =>
    changed.flatMap(({ ranges }) => ranges.map((range): RangePath => [sheet, ...range]));
  // Removes whole rules, including their cells outside the selection.
  const remove = (removed: readonly FormatRule[]) =>
    changeCells("DeleteConditionalFormat", pathsOf(removed), (context) =>
      changeConditionalFormats(context, sheet, { remove: removed }),
    );
  // Without an argument, `begin` starts a new rule instead of editing one. Both the empty panel
  // and the list show this button.
  const add = (
    <Button iconLeft="add" testId="add-rule" onClick={() => ruleDraftStore.begin()}>
      {t("add")}
    </Button>
  );
  // Tests `all` and not `rules`: if just the selection has no rules, the switch must stay visible
  // so that the user can get back to the whole sheet.
  if (!all.length)
    return (
      <EmptyPanel icon="conditionalFormats" text={t("no_rules")}>
        {sheetsStore.worksheet && add}
      </EmptyPanel>
    );
  return (
    <>
      <RadioGroup
        label={t("rules")}
        isLabelHidden
        view="segments"
        items={[
          { itemKey: "sheet", label: t("on_sheet"), testId: "rules-of-sheet" },
          { itemKey: "selection", label: t("in_selection"), testId: "rules-of-selection" },
        ]}
        selectedKey={isForSelection ? "selection" : "sheet"}
        onChange={(scope) => setForSelection(scope === "selection")}
      />
      {add}
      {!cards.length && (
        <Typography as="p" color="secondary">
          {t("none_selected")}
        </Typography>
      )}
      <SortableList
        label={t("rules")}
        items={cards}
        keyOf={({ rule: { extensionIndex, cfIndex, ruleIndex } }) => `${[extensionIndex, cfIndex, ruleIndex]}`}
        nameOf={({ form }) => ruleTitle(form)}
        onMove={(from, to) =>
          changeCells("MoveConditionalFormat", pathsOf([rules[from]!]), (context) =>
            moveConditionalFormattingRule(context, sheet, rules[from]!, rules[to]!),
          )
        }
      >
        {({ rule, form }, index) => (
          <RuleCard
            form={form}
            paths={pathsOf([rule])}
            index={index}
            onOpen={() => ruleDraftStore.begin(rule)}
            onRemove={() => remove([rule])}
          />
        )}
      </SortableList>
      {rules.length > limit && <Button onClick={() => setLimit(limit + MAX_CARDS)}>{t("show_more")}</Button>}
      {rules.length > 0 && (
        <Button
          iconLeft="delete"
          testId="remove-rules"
          // The button disappears with the rules, so it must not take the focus.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => {
            // For the whole sheet this removes all rules, also those beyond the limit that have no
            // card yet. For the selection, the selected ranges are passed on instead of the rules,
            // so the operation works on cells.
            if (!isForSelection) remove(rules);
            else
              changeCells("ClearConditionalFormats", selectedPaths(), (context) =>
                removeConditionalFormats(context, sheet, selectionStore.selections),
              );
          }}
        >
          {t(isForSelection ? "remove_selected" : "remove_all")}
        </Button>
      )}
    </>
  );
});

/**
 * Returns the rules that the index finds for the selected ranges. Filtering the given list, rather
 * than returning the hits, keeps its order.
 */
function inSelection(rules: readonly FormatRule[]): readonly FormatRule[] {
  const index = ruleIndexOf(sheetsStore.worksheet!);
  // A set, because several selected ranges can hit the same rule. The lookup is by identity, so
  // the index has to return the same objects as the list.
  const selected = new Set(selectionStore.selections.flatMap((range) => index.search(range)));
  return rules.filter((rule) => selected.has(rule));
}

interface RuleCardProps {
  form: RuleForm;
  /**
   * The ranges together with their sheet, for the description. The frames use the ranges of the
   * form, which have no sheet.
   */
  paths: readonly RangePath[];
  /**
   * The position in the list, which serves only for the test ids.
   */
  index: number;
  onOpen(): void;
  onRemove(): void;
}

/** The card of a rule. The sheet frames its cells while the pointer is over the card. */
function RuleCard({ form, paths, index, onOpen, onRemove }: RuleCardProps) {
  // Belongs to the card and not to the rule: the key of a card is made of positions, so the card
  // can stay mounted and hovered while its rule is exchanged.
  const [isHovered, setHovered] = useState(false);
  // A dependency of the effect below. When the ranges change, the cleanup that `addFrames` returns
  // drops the old frames before the new ones are added.
  const { ranges } = form;
  // If the rule is removed under the pointer, the card shows the next rule.
  useEffect(
    () =>
      isHovered ? sheetScene.addFrames(() => ranges.map((range) => ({ range, color: referenceColors[0] }))) : undefined,
    [isHovered, ranges],
  );
  return (
    <div className="zrv-rule" onPointerEnter={() => setHovered(true)} onPointerLeave={() => setHovered(false)}>
      <TriggerCell
        label={ruleTitle(form)}
        labelLines={2}
        description={formatRanges(paths)}
        startSlot={<RuleSample form={form} />}
        testId={`rule-${index}`}
        onClick={onOpen}
      />
      <IconButton icon="delete" label={t("remove")} testId={`remove-rule-${index}`} onClick={onRemove} />
    </div>
  );
}
