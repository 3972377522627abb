import { type ReactNode, useId } from "react";
import { classNames } from "../classNames.ts";
import "./Field.css";

/** The common properties of all form fields. */
export interface FieldProps {
  label: string;
  /** Whether the label is only for screen readers. */
  isLabelHidden?: boolean;
  /** A hint below the field. */
  description?: string;
  /** An error message that replaces the description. */
  error?: string;
  isDisabled?: boolean;
  /** In pixels. By default, the field fills the available width. */
  width?: number;
  className?: string;
  testId?: string;
}

/** The attributes that connect a control with its label and message. */
export type ControlAttributes = ReturnType<typeof controlAttributes>;

/** Renders a label above a control, and a description or an error below it. */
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

/** Arranges fields in columns of equal width, with aligned controls even if labels wrap. */
export function FieldRow({ children }: { children: ReactNode }) {
  return <div className="tessel-field-row">{children}</div>;
}

/** Splits properties into those of the field and those of its control. */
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
