import type { CSSProperties } from "react";
import "./marks.css";

/** A grey block that holds the place of what is still loading. */
export function Skeleton({ style }: { style?: CSSProperties }) {
  return <div className="tessel-skeleton" style={style} />;
}
