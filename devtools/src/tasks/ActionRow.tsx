import type { ReactNode } from "react";
import type { TaskStatus } from "./TaskStatus.ts";
import { TaskStatusView } from "./TaskStatusView.tsx";
import "./ActionRow.css";

/** A row of buttons and small fields, with the status of their action. */
export function ActionRow({ label, status, children }: { label?: string; status?: TaskStatus; children: ReactNode }) {
  return (
    <div className="zrv-devtools-actions">
      {label && <span className="zrv-devtools-label">{label}</span>}
      {children}
      {status && <TaskStatusView status={status} />}
    </div>
  );
}
