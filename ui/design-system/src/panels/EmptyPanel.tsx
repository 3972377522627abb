import type { ReactNode } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { Typography } from "../text/Typography.tsx";
import "./panels.css";

/** A message for an empty list in a panel, with an optional button to create an item. */
export function EmptyPanel({ icon, text, children }: { icon: IconName; text: string; children?: ReactNode }) {
  return (
    <div className="tessel-empty-panel">
      <Icon name={icon} size="lg" />
      <Typography>{text}</Typography>
      {children}
    </div>
  );
}
