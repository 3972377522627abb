/**
 * The components of all pages. A page imports "@zorvy/design-system/tokens.css" in its style sheet, gives its root
 * element the class "Tessel-Theme", and mounts `Overlays` and `Toaster` once. Stores and actions, which load before the
 * components, import "@zorvy/design-system/core".
 */

export { Button, type ButtonProps, type ButtonView } from "./buttons/Button.tsx";
export { IconButton, type IconButtonProps } from "./buttons/IconButton.tsx";
export { classNames } from "./classNames.ts";
export * from "./core.ts";
export { Icon } from "./icons/Icon.tsx";
export { type IconSize, resolveIconSize } from "./icons/resolveIconSize.ts";
export { Overlays } from "./layers/Overlays.tsx";
export { useLayer } from "./layers/useLayer.ts";
export { ContextMenu, type ContextMenuProps } from "./menus/ContextMenu.tsx";
export { DropdownMenu } from "./menus/DropdownMenu.tsx";
export { MenuBar, type MenuBarMenu } from "./menus/MenuBar.tsx";
export { Modal, type ModalProps } from "./modal/Modal.tsx";
export { type ModalButton, ModalFrame } from "./modal/ModalFrame.tsx";
export { Alert, type AlertProps } from "./notices/Alert.tsx";
export { Spinner } from "./notices/Spinner.tsx";
export { Popover, type PopoverProps } from "./popover/Popover.tsx";
export { PopoverButton } from "./popover/PopoverButton.tsx";
export { Link } from "./text/Link.tsx";
export { Typography } from "./text/Typography.tsx";
export { Toaster } from "./toasts/Toaster.tsx";
export { SplitButton } from "./toolbar/SplitButton.tsx";
export { Toolbar, ToolbarDivider } from "./toolbar/Toolbar.tsx";
export { ToolbarButton, type ToolbarButtonProps } from "./toolbar/ToolbarButton.tsx";
export { Tooltip } from "./tooltip/Tooltip.tsx";
