import type { IconSize } from "../icons/resolveIconSize.ts";
import "./Spinner.css";

/**
 * A progress indicator. `caption` is also read by screen readers; if it is omitted, the text next to the spinner must
 * explain the reason.
 */
export function Spinner({ size = "sm", caption }: { size?: IconSize; caption?: string }) {
  const ring = <span className="tessel-spinner" style={{ width: `var(--tessel-icon-${size})` }} />;
  if (!caption) return ring;
  return (
    <span className="tessel-progress" role="status" data-size={size}>
      {ring}
      {caption}
    </span>
  );
}
