/*
 * Shows the chosen statistics of the selection on a button whose menu switches each of them on or
 * off. The values come from `selectionStatisticsStore`, the choice from the local user settings.
 * Selecting a menu item stores a new list of names, from which the next rendering derives both the
 * check marks and the button text.
 */
import { Button, DropdownMenu, type MenuItem } from "@zorvy/design-system";
import { actionTable, userSettingsStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { t } from "./messages.ts";
import { type Statistic, selectionStatisticsStore } from "./SelectionStatisticsStore.ts";
import "./SelectionResults.css";

const SETTING = "selectionResults";
const USUAL: readonly Statistic[] = ["sum", "average", "anyCount"];

/** Returns the statistics that the user has chosen to see. */
function chosenResults(): readonly Statistic[] {
  const stored = userSettingsStore.getLocalStorageSettings(SETTING);
  // An empty array is a valid choice and isn't replaced by the usual statistics; the button then
  // shows "…".
  return Array.isArray(stored) ? stored : USUAL;
}

/** The statistics of the selection. A menu selects which of them are shown. */
export const SelectionResults = observer(() => {
  const results = Object.entries(selectionStatisticsStore.results) as [Statistic, string][];
  if (!results.length) return null;
  const chosen = chosenResults();
  // Filtering the results keeps their order, whatever the order in which the names were chosen.
  const shown = results.filter(([name]) => chosen.includes(name));
  const items = results.map(([name, value]): MenuItem => {
    const isChecked = chosen.includes(name);
    return {
      itemKey: name,
      label: t(`result_${name}`, { value }),
      isChecked,
      onAction() {
        // Starts from all chosen names, including those without a result at the moment, so they
        // survive a change. Unchecking "average" in the usual list stores "sum" and "anyCount".
        const names = isChecked ? chosen.filter((other) => other !== name) : [...chosen, name];
        userSettingsStore.updateLocalStorageSetting(SETTING, names);
        actionTable.count("FormulasBaseCalc", "Footer");
      },
    };
  });
  return (
    <DropdownMenu
      testId="calc-dropdown-menu"
      placement="top-start"
      items={items}
      trigger={
        <Button view="flat" className="zrv-selection-results" testId="selection-results" title={t("shown_results")}>
          {shown.length
            ? shown.map(([name, value]) => (
                <span key={name} className="tessel-line">
                  {t(`result_${name}`, { value })}
                </span>
              ))
            : "…"}
        </Button>
      }
    />
  );
});
