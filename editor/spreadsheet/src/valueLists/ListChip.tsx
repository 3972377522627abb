import { readableOn } from "@zorvy/utils";
import "./ListChip.css";

/** A value of a list in its colour, as cells show it. */
export function ListChip({ color, children }: { color: string; children: string }) {
  return (
    <span className="zrv-list-chip" style={{ background: color, color: readableOn(color) }}>
      {children}
    </span>
  );
}
