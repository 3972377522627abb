/*
 * A text field fixed to the search type, with a hidden label and an icon. These props follow the
 * spread, so they win over the caller's.
 */
import { Icon, TextField, type TextFieldProps } from "@zorvy/design-system";

export function SearchField(props: Omit<TextFieldProps, "type" | "isLabelHidden" | "startSlot">) {
  return <TextField {...props} type="search" isLabelHidden startSlot={<Icon name="search" />} />;
}
