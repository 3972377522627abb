/**
 * The components of all pages. A page must import "@zorvy/design-system/tokens.css" in its style sheet, set the class
 * "Tessel-Theme" on its root element, and mount `Overlays` and `Toaster` once. Stores and actions, which are loaded
 * before the components, must import "@zorvy/design-system/core" instead.
 */

export { Button } from "./buttons/Button.tsx";
export { ChevronButton } from "./buttons/ChevronButton.tsx";
export { IconButton } from "./buttons/IconButton.tsx";
export { classNames } from "./classNames.ts";
export { ColorButton } from "./colors/ColorButton.tsx";
export { ColorPicker, type ColorPickerProps } from "./colors/ColorPicker.tsx";
export { ColorSwatch } from "./colors/ColorSwatch.tsx";
export { CommentField } from "./comments/CommentField.tsx";
export { CommentThread, type ThreadEntry } from "./comments/CommentThread.tsx";
export * from "./core.ts";
export { Checkbox } from "./fields/Checkbox.tsx";
export { Field, type FieldProps, FieldRow } from "./fields/Field.tsx";
export { NumberField } from "./fields/NumberField.tsx";
export { RadioGroup } from "./fields/RadioGroup.tsx";
export { SearchForm } from "./fields/SearchForm.tsx";
export { SearchList } from "./fields/SearchList.tsx";
export { Select } from "./fields/Select.tsx";
export { Switch } from "./fields/Switch.tsx";
export { TextArea } from "./fields/TextArea.tsx";
export { TextField, type TextFieldProps } from "./fields/TextField.tsx";
export { Icon } from "./icons/Icon.tsx";
export { type IconSize, resolveIconSize } from "./icons/resolveIconSize.ts";
export type { Anchor, Placement } from "./layers/positioning.ts";
export { useFocusReturn, useInitialFocus } from "./layers/useLayer.ts";
export { type CloseHandler, useOverlay } from "./layers/useOverlay.ts";
export { fuzzyFilter } from "./lists/fuzzyFilter.ts";
export { NavigationList } from "./lists/NavigationList.tsx";
export { SortableList } from "./lists/SortableList.tsx";
export { TriggerCell } from "./lists/TriggerCell.tsx";
export { VirtualList } from "./lists/VirtualList.tsx";
export { Avatar } from "./marks/Avatar.tsx";
export { Badge } from "./marks/Badge.tsx";
export { PageNumberLabel } from "./marks/PageNumberLabel.tsx";
export { Skeleton } from "./marks/Skeleton.tsx";
export { ContextMenu } from "./menus/ContextMenu.tsx";
export { DropdownMenu } from "./menus/DropdownMenu.tsx";
export { MenuBar, type MenuBarMenu } from "./menus/MenuBar.tsx";
export { FormDialog, useFormChanges } from "./modal/FormDialog.tsx";
export { LinkEditor, type LinkValue } from "./modal/LinkEditor.tsx";
export { Modal, ModalLayer } from "./modal/Modal.tsx";
export { type ModalButton, ModalFrame } from "./modal/ModalFrame.tsx";
export { Alert, type AlertProps } from "./notices/Alert.tsx";
export { Spinner } from "./notices/Spinner.tsx";
export { Overlays } from "./Overlays.tsx";
export { OnboardingPopover } from "./onboarding/OnboardingPopover.tsx";
export { EmptyPanel } from "./panels/EmptyPanel.tsx";
export { PanelForm } from "./panels/PanelForm.tsx";
export { SidebarPanel } from "./panels/SidebarPanel.tsx";
export { Tabs } from "./panels/Tabs.tsx";
export { AppModeSelector } from "./pickers/AppModeSelector.tsx";
export { FontPicker } from "./pickers/FontPicker.tsx";
export { FontSizePicker } from "./pickers/FontSizePicker.tsx";
export { ZoomPicker } from "./pickers/ZoomPicker.tsx";
export { Popover } from "./popover/Popover.tsx";
export { PopoverButton } from "./popover/PopoverButton.tsx";
export { Link } from "./text/Link.tsx";
export { Typography } from "./text/Typography.tsx";
export type { Tone } from "./theme/Tone.ts";
export { Toaster } from "./toasts/Toaster.tsx";
export { SplitButton } from "./toolbar/SplitButton.tsx";
export { Toolbar, ToolbarDivider } from "./toolbar/Toolbar.tsx";
export { ToolbarButton, type ToolbarButtonProps } from "./toolbar/ToolbarButton.tsx";
export { Tooltip } from "./tooltip/Tooltip.tsx";
