import type { ReactNode } from "react";
import { Icon } from "../icons/Icon.tsx";
import type { IconName } from "../icons/icons.ts";
import { Typography } from "../text/Typography.tsx";
import "./panels.css";

/** What a panel says in place of an empty list, with a button that begins one. */
export function EmptyPanel({ icon, text, children }: { icon: IconName; text: string; children?: ReactNode }) {
  return (
    <div className="tessel-empty-panel">
      <Icon name={icon} size="lg" />
      <Typography>{text}</Typography>
      {children}
    </div>
  );
}
