/*
 * Explains one stage: its description, its boundary marks if both are known, and its times
 * relative to `origin`.
 */
import type { OpenMetricStage } from "@zorvy/desktop-ipc/devtools";
import { formatMs } from "./formatMs.ts";

/** Shows how a stage was measured. */
export function ProfileStageDetails({ stage, origin = 0 }: { stage: OpenMetricStage; origin?: number }) {
  const { description, measurement, from, to, startMs, endMs } = stage;
  // `null` is passed on instead of being subtracted from, since `null - origin` would count as 0
  // and print a time.
  const offset = (time: number | null) => formatMs(time === null ? null : time - origin);
  return (
    <div className="zrv-devtools-stage-details">
      <p>{description}</p>
      {from && to && (
        <p>
          <code>{from}</code> → <code>{to}</code>
        </p>
      )}
      <p>
        {measurement === "accumulated"
          ? "Сумма длительностей вызовов; непрерывного интервала нет."
          : `${offset(startMs)} → ${offset(endMs)} от начала шкалы`}
      </p>
    </div>
  );
}
