/*
 * Draws the stages of one process as bars on a shared scale. Stages are filtered first, the
 * scale's length is taken from what remains, and `StageRows` lays out the rows while this
 * component supplies the bar in each.
 */
import type { OpenMetricStage } from "@zorvy/desktop-ipc/devtools";
import { formatMs } from "./formatMs.ts";
import { ProcessBadge } from "./ProcessBadge.tsx";
import { StageRows } from "./StageRows.tsx";

interface ProfileTimelineProps {
  title: string;
  subtitle: string;
  process: OpenMetricStage["process"];
  /** Stages of other processes are left out. */
  stages: readonly OpenMetricStage[];
  /** The start of the scale, in the time of the process. */
  origin: number;
}

/** Shows the stages of a process on a common time scale. */
export function ProfileTimeline({ title, subtitle, process, stages, origin }: ProfileTimelineProps) {
  // Accumulated stages are sums of separate calls and have no continuous interval to draw.
  const shown = stages.filter((stage) => stage.process === process && stage.measurement === "interval");
  // The scale reaches to the latest end. A missing end counts as the origin, and the minimum of 1
  // ms keeps the divisions below valid for an empty list. With the origin 100 and the latest end
  // 300, a stage from 150 to 250 starts at 25% and is 50% wide.
  const span = Math.max(1, ...shown.map(({ endMs }) => (endMs ?? origin) - origin));
  return (
    <section className="zrv-devtools-timeline" aria-label={title}>
      <header>
        <h3>{title}</h3>
        <ProcessBadge process={process} />
        <p>{subtitle}</p>
      </header>
      <div className="zrv-devtools-timeline-axis">
        {[0, 0.25, 0.5, 0.75, 1].map((part) => (
          <span key={part}>{formatMs(part * span)}</span>
        ))}
      </div>
      <StageRows stages={shown} originOf={() => origin}>
        {({ startMs, durationMs, group }) => (
          <span className="zrv-devtools-timeline-track">
            {startMs !== null && durationMs !== null && (
              <span
                data-group={group}
                style={{
                  left: `${(Math.max(0, startMs - origin) / span) * 100}%`,
                  width: `${(durationMs / span) * 100}%`,
                }}
              />
            )}
          </span>
        )}
      </StageRows>
    </section>
  );
}
