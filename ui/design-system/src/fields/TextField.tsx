import type { ComponentProps, ReactNode } from "react";
import { useToolbarTabIndex } from "../focus/ToolbarContext.ts";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";

export interface TextFieldProps
  extends FieldProps,
    Omit<ComponentProps<"input">, keyof FieldProps | "value" | "onChange" | "size" | "disabled" | "readOnly"> {
  value: string;
  onChange?(text: string): void;
  isReadOnly?: boolean;
  size?: "md" | "lg";
  /** Content inside the border, before and after the text: an icon, a unit or a small button. */
  startSlot?: ReactNode;
  endSlot?: ReactNode;
}

/** A field for a single line of text. Its `ref` and all other properties are passed to the `input` element. */
export function TextField(props: TextFieldProps) {
  const [field, { onChange, isReadOnly, size, startSlot, endSlot, ...input }] = splitFieldProps(props);
  const tabIndex = useToolbarTabIndex();
  return (
    <Field {...field}>
      {(control) => (
        <div className="tessel-control" data-size={size}>
          {startSlot}
          <input
            autoComplete="off"
            spellCheck={false}
            tabIndex={tabIndex}
            {...control}
            {...input}
            readOnly={isReadOnly}
            onChange={(event) => onChange?.(event.target.value)}
          />
          {endSlot}
        </div>
      )}
    </Field>
  );
}
