import { observer } from "@zorvy/signals/react";
import { t } from "./messages.ts";
import { type Statistic, selectionStatisticsStore } from "./SelectionStatisticsStore.ts";
import "./SelectionResults.css";

/** The totals of what is selected. */
export const SelectionResults = observer(() => {
  const results = Object.entries(selectionStatisticsStore.results) as [Statistic, string][];
  return (
    <div className="zrv-selection-results" data-testid="selection-results">
      {results.map(([name, value]) => (
        <span key={name} className="tessel-line">
          {t(`result_${name}`, { value })}
        </span>
      ))}
    </div>
  );
});
