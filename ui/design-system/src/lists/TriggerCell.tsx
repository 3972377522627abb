import type { ComponentProps, ReactNode } from "react";
import { classNames } from "../classNames.ts";
import { Typography } from "../text/Typography.tsx";
import "./lists.css";

export interface TriggerCellProps extends Omit<ComponentProps<"button">, "children"> {
  label: ReactNode;
  description?: ReactNode;
  startSlot?: ReactNode;
  /** Maximum number of lines of each text. Default: 1. */
  labelLines?: number;
  descriptionLines?: number;
  testId?: string;
}

/** A wide button with two lines of text, such as an account with its address. Can be the trigger of a menu. */
export function TriggerCell(props: TriggerCellProps) {
  const { label, description, startSlot, labelLines = 1, descriptionLines = 1, testId, ...button } = props;
  return (
    <button type="button" data-testid={testId} {...button} className={classNames("tessel-cell", button.className)}>
      {startSlot}
      <span className="tessel-cell-text">
        <Typography typography="body-md-medium" lines={labelLines}>
          {label}
        </Typography>
        {description && (
          <Typography typography="body-sm-regular" color="secondary" lines={descriptionLines}>
            {description}
          </Typography>
        )}
      </span>
    </button>
  );
}
