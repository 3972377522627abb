import { Icon, TextField, type TextFieldProps } from "@zorvy/design-system";

/** Seeks in what a tool lists. */
export function SearchField(props: Omit<TextFieldProps, "type" | "isLabelHidden" | "startSlot">) {
  return <TextField {...props} type="search" isLabelHidden startSlot={<Icon name="search" />} />;
}
