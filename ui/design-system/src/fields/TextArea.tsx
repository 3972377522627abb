import type { ComponentProps } from "react";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";

export interface TextAreaProps
  extends FieldProps,
    Omit<ComponentProps<"textarea">, keyof FieldProps | "value" | "onChange" | "disabled" | "style"> {
  value: string;
  onChange?(text: string): void;
  /** The field grows with its text up to this number of lines, and then scrolls. */
  maxRows?: number;
}

/** A field for multi-line text. Its `ref` and all other properties are passed to the `textarea` element. */
export function TextArea(props: TextAreaProps) {
  const [field, { onChange, rows = 2, maxRows = 10, ...area }] = splitFieldProps(props);
  return (
    <Field {...field}>
      {(control) => (
        <div className="tessel-control">
          <textarea
            {...control}
            {...area}
            style={{ minHeight: `${rows}lh`, maxHeight: `${maxRows}lh` }}
            onChange={(event) => onChange?.(event.target.value)}
          />
        </div>
      )}
    </Field>
  );
}
