/*
 * Opens the address dialog for callers that don't need to load its component beforehand.
 */
import type { ModalOptions } from "@zorvy/design-system/core";
import { openDialog } from "../frame/openDialog.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import type { AddressDialogProps } from "./AddressDialog.tsx";

/**
 * The dynamic import defers loading the dialog's module. The import of its props above is only a
 * type and loads nothing.
 */
const dialog = lazyComponent(() => import("./AddressDialog.tsx"), "AddressDialog");

/** Opens the dialog for inserting a picture from the web. */
export const openAddressDialog = (insert: AddressDialogProps["insert"], otherPlace?: string, options?: ModalOptions) =>
  openDialog(dialog, { insert, otherPlace }, options);
