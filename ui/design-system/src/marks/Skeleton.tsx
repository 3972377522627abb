import type { CSSProperties } from "react";
import "./marks.css";

/** A grey placeholder for content that is still loading. */
export function Skeleton({ style }: { style?: CSSProperties }) {
  return <div className="tessel-skeleton" style={style} />;
}
