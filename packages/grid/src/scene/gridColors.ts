/**
 * The colours of the grid. Cells keep the colours of their workbook in a dark theme, too. Colours that differ in the
 * dark theme have a second entry: see `themeColor`.
 */
export const gridColors = {
  DEFAULT_GRID_COLOR: "#dfe1e5",
  DEFAULT_HEADER_FILL_COLOR: "#f7f8f9",
  DEFAULT_HEADER_BORDER_COLOR: "#d5d9e0",
  DEFAULT_HEADER_TEXT_COLOR: "#5a606b",
  DEFAULT_HEADER_SELECTED_TEXT_COLOR: "#ffffff",
  DEFAULT_HEADER_ACTIVE_FILL_COLOR: "#d9ebe1",
  DEFAULT_HEADER_ACTIVE_FILL_COLOR_DARK: "#c8e1d4",
  DEFAULT_HEADER_SELECTED_FILL_COLOR: "#1b7f4b",
  DEFAULT_HEADER_SELECTED_FILL_COLOR_DARK: "#14603a",
  DEFAULT_HEADER_HOVERED_FILL_COLOR: "#e9ebee",
  DEFAULT_HEADER_ACTIVE_HOVERED_FILL_COLOR: "#c8e1d4",
  DEFAULT_HEADER_ACTIVE_HOVERED_FILL_COLOR_DARK: "#c2e3d0",
  DEFAULT_HEADER_SELECTED_HOVERED_FILL_COLOR: "#166c3f",
  DEFAULT_HEADER_SELECTED_HOVERED_FILL_COLOR_DARK: "#0f4f2f",
  DEFAULT_SELECTION_LINE_COLOR: "#1b7f4b",
  DEFAULT_SELECTION_LINE_COLOR_DARK: "#14603a",
  DEFAULT_SELECTION_FILL_COLOR: "rgb(27 127 75 / 10%)",
  DEFAULT_COPY_DRAG_COLOR: "#858c99",
  DEFAULT_SELECTION_DRAG_HANDLE_WRAPPER_COLOR: "#ffffff",
  COMMENT_COLOR: "#e8900c",
  ERROR_COLOR: "#c22f27",
  LIST_BUTTON_COLOR: "#e9ebee",
  LIST_HOVER_MASK: "rgb(0 0 0 / 10%)",
  LIST_CHEVRON_COLOR: "#5a606b",
  FROZEN_LINE_COLOR: "#a0a5af",
  COPIED_GAP_COLOR: "#ffffff",
  ACCENT_COLOR: "#1b7f4b",
  LOADING_PICTURE_COLOR: "#e9ebee",
  LOADING_STRIPE_COLOR: "rgb(27 127 75 / 15%)",
  AIM_COLOR: "#e8900c",
  GHOST_COLOR: "#a0a5af",
} as const;

type Role = keyof typeof gridColors;
/** A colour that differs in the dark theme. */
type ThemeRole = { [Key in Role]: `${Key}_DARK` extends Role ? Key : never }[Role];

export function themeColor(role: ThemeRole, isDark = false): string {
  return gridColors[isDark ? (`${role}_DARK` as const) : role];
}
