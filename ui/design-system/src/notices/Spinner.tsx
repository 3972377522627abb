import type { IconSize } from "../icons/resolveIconSize.ts";
import "./Spinner.css";

/** Shows that something takes its time. With a caption it is announced; without, the words beside it must say why. */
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
