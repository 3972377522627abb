import type { ReactNode } from "react";
import { TaskNote } from "./TaskNote.tsx";
import type { TaskStatus } from "./TaskStatus.ts";
import "./ActionRow.css";

/** Buttons and small fields beside each other, and how the action behind them is going. */
export function ActionRow({ label, status, children }: { label?: string; status?: TaskStatus; children: ReactNode }) {
  return (
    <div className="zrv-devtools-actions">
      {label && <span className="zrv-devtools-label">{label}</span>}
      {children}
      {status && <TaskNote status={status} />}
    </div>
  );
}
