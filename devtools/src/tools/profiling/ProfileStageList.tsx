import type { OpenMetricsReport } from "@zorvy/desktop-ipc/devtools";
import { ProcessBadge } from "./ProcessBadge.tsx";
import { StageRows } from "./StageRows.tsx";

/** All stages of an opening, also those that are sums and have no place on a timeline. */
export function ProfileStageList({ report: { stages, main } }: { report: OpenMetricsReport }) {
  const originOf = ({ process }: (typeof stages)[number]) => (process === "main" ? (main.marks.openStart ?? 0) : 0);
  return (
    <section aria-label="Все этапы">
      <h3>Все этапы</h3>
      <StageRows stages={stages} originOf={originOf}>
        {({ process }) => <ProcessBadge process={process} />}
      </StageRows>
    </section>
  );
}
