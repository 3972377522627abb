import type { ModalOptions } from "@zorvy/design-system/core";
import { openDialog } from "../frame/openDialog.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import type { AddressDialogProps } from "./AddressDialog.tsx";

const dialog = lazyComponent(() => import("./AddressDialog.tsx"), "AddressDialog");

/** Asks for the address of a picture, and inserts what is there. */
export const openAddressDialog = (insert: AddressDialogProps["insert"], otherPlace?: string, options?: ModalOptions) =>
  openDialog(dialog, { insert, otherPlace }, options);
