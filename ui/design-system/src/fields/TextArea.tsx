import type { ComponentProps } from "react";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";

export interface TextAreaProps
  extends FieldProps,
    Omit<ComponentProps<"textarea">, keyof FieldProps | "value" | "onChange" | "disabled" | "style"> {
  value: string;
  onChange?(text: string): void;
  /** It grows with its text from `rows` lines to this many, and then scrolls. */
  maxRows?: number;
}

/** A field for several lines. Its `ref` and all further properties go to the text area element. */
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
