import type { ReactNode } from "react";
import { TaskNote } from "./TaskNote.tsx";
import type { TaskStatus } from "./TaskStatus.ts";
import "./ActionRow.css";

/** A row of buttons and small fields, with the status of their action. */
export function ActionRow({ label, status, children }: { label?: string; status?: TaskStatus; children: ReactNode }) {
  return (
    <div className="zrv-devtools-actions">
      {label && <span className="zrv-devtools-label">{label}</span>}
      {children}
      {status && <TaskNote status={status} />}
    </div>
  );
}
