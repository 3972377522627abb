import { type ReactNode, useId } from "react";
import { classNames } from "../classNames.ts";
import "./Field.css";

/** What all fields of a form take. */
export interface FieldProps {
  label: string;
  /** Leaves the label to screen readers, where the place says enough. */
  isLabelHidden?: boolean;
  /** A hint below the field. */
  description?: string;
  /** What is wrong with the value, in place of the hint. */
  error?: string;
  isDisabled?: boolean;
  /** In pixels. Without one it fills its place. */
  width?: number;
  className?: string;
  testId?: string;
}

/** The attributes that tie a control to its label and its message. */
export type ControlAttributes = ReturnType<typeof controlAttributes>;

/** Sets a label above a control, and a hint or an error below it. */
export function Field({ children, ...field }: FieldProps & { children(control: ControlAttributes): ReactNode }) {
  const { label, isLabelHidden, description, error, width, className } = field;
  const id = useId();
  const message = error || description;
  return (
    <div className={classNames("tessel-field", className)} style={width ? { width, flex: "none" } : undefined}>
      {!isLabelHidden && (
        <label className="tessel-field-label" htmlFor={id}>
          {label}
        </label>
      )}
      {children(controlAttributes(id, field))}
      {message && (
        <span id={`${id}-message`} className="tessel-field-message" role={error ? "alert" : undefined}>
          {message}
        </span>
      )}
    </div>
  );
}

/** Sets fields side by side in columns of one width, with their controls level however long the labels are. */
export function FieldRow({ children }: { children: ReactNode }) {
  return <div className="tessel-field-row">{children}</div>;
}

/** Parts the properties that are the field's from those of its control. */
export function splitFieldProps<Props extends FieldProps>(props: Props) {
  const { label, isLabelHidden, description, error, isDisabled, width, className, testId, ...rest } = props;
  return [{ label, isLabelHidden, description, error, isDisabled, width, className, testId }, rest] as const;
}

function controlAttributes(id: string, { label, isLabelHidden, description, error, isDisabled, testId }: FieldProps) {
  return {
    id,
    disabled: isDisabled,
    "aria-label": isLabelHidden ? label : undefined,
    "aria-describedby": error || description ? `${id}-message` : undefined,
    "aria-invalid": error ? true : undefined,
    "data-testid": testId,
  };
}
