import { Checkbox, FormDialog, modalStore, Spinner, TextField } from "@zorvy/design-system";
import { toastStore } from "@zorvy/design-system/core";
import { useEffect, useState } from "react";
import { t } from "./messages.ts";
import { remotePictureAcquirer } from "./RemotePictureAcquirer.ts";
import { explainPictureFailure, type PictureFile, showPictureFailure } from "./readPictureFile.ts";

export interface AddressDialogProps {
  /** Returns whether the picture was inserted. */
  insert(files: readonly PictureFile[], isOtherPlace: boolean): Promise<boolean>;
  /** The label of a check box for inserting the picture elsewhere. `isOtherPlace` tells whether it is checked. */
  otherPlace?: string | undefined;
}

/**
 * The dialog for inserting a picture from the web. It stays open during the download, and after a failure with the
 * typed address.
 */
export function AddressDialog({ insert: insertPictures, otherPlace }: AddressDialogProps) {
  const [address, setAddress] = useState("");
  const [isOtherPlace, setOtherPlace] = useState(false);
  const [fetching, setFetching] = useState<AbortController>();
  const [failure, setFailure] = useState<{ text: string; toast: string }>();
  useEffect(() => () => fetching?.abort(), [fetching]);

  const insert = async () => {
    const controller = new AbortController();
    setFetching(controller);
    setFailure(undefined);
    if (failure) toastStore.close(failure.toast);
    const text = address.trim();
    const whole = /^[a-z][a-z+-]*:/i.test(text) ? text : `https://${text}`;
    // Rejects only when the dialog was closed.
    const result = await remotePictureAcquirer.downloadBlob(whole, controller.signal).catch(() => undefined);
    if (!result) return;
    if (!result.ok) setFailure({ text: explainPictureFailure(result.error), toast: showPictureFailure(result.error) });
    if (result.ok && (await insertPictures([{ blob: result.payload }], isOtherPlace))) modalStore.closeModal();
    else setFetching(undefined);
  };

  return (
    <FormDialog
      title={t("insert_picture")}
      testId="picture-address-dialog"
      applyText={t("insert")}
      isApplyDisabled={!address.trim() || !!fetching}
      onApply={insert}
    >
      <TextField
        label={t("address")}
        testId="picture-address"
        placeholder="https://"
        isReadOnly={!!fetching}
        error={failure?.text}
        value={address}
        onChange={setAddress}
      />
      {otherPlace && (
        <Checkbox
          label={otherPlace}
          testId="picture-other-place"
          isSelected={isOtherPlace}
          isDisabled={!!fetching}
          onChange={setOtherPlace}
        />
      )}
      {fetching && <Spinner />}
    </FormDialog>
  );
}
