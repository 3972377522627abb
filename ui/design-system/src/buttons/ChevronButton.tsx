import { IconButton, type IconButtonProps } from "./IconButton.tsx";

const CHEVRONS = { top: "chevronUp", bottom: "chevronDown", left: "chevronLeft", right: "chevronRight" } as const;

/** A tiny arrow button that expands something in its direction. */
export function ChevronButton({
  direction,
  ...button
}: Omit<IconButtonProps, "icon"> & { direction: keyof typeof CHEVRONS }) {
  return <IconButton size="xxs" {...button} icon={CHEVRONS[direction]} />;
}
