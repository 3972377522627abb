import type { OpenMetricStage } from "@zorvy/desktop-ipc/devtools";
import { type ReactNode, useState } from "react";
import { formatMs } from "./formatMs.ts";
import { ProfileStageDetails } from "./ProfileStageDetails.tsx";

interface StageRowsProps {
  stages: readonly OpenMetricStage[];
  /** Returns the start of the scale for a stage, in the time of its process. */
  originOf(stage: OpenMetricStage): number;
  /** Renders content between a stage's title and its duration. */
  children(stage: OpenMetricStage): ReactNode;
}

/** A list of stages, one of which at a time shows its details. */
export function StageRows({ stages, originOf, children }: StageRowsProps) {
  const [openId, setOpenId] = useState<string>();
  return (
    <ul className="zrv-devtools-stages">
      {stages.map((stage) => {
        const isOpen = stage.id === openId;
        return (
          <li key={stage.id}>
            <button type="button" aria-expanded={isOpen} onClick={() => setOpenId(isOpen ? undefined : stage.id)}>
              <span>{stage.title}</span>
              {children(stage)}
              <span>{formatMs(stage.durationMs)}</span>
              <span aria-hidden>{isOpen ? "−" : "+"}</span>
            </button>
            {isOpen && <ProfileStageDetails stage={stage} origin={originOf(stage)} />}
          </li>
        );
      })}
    </ul>
  );
}
