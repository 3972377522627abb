/*
 * Loads the source of a picture and shows it in a dialog, which stays empty until the source
 * arrives.
 */
import { ModalFrame } from "@zorvy/design-system";
import type { Picture } from "@zorvy/graphics";
import { useEffect, useState } from "react";
import { t } from "./messages.ts";
import "./PictureViewer.css";

/** The content of the dialog that shows a picture. */
export function PictureViewer({ picture }: { picture: Picture }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    // An object URL keeps its data in memory until it is revoked. `isGone` prevents creating one
    // after the cleanup, when nothing would revoke it.
    let made: string | undefined;
    let isGone = false;
    void picture.fetchSource().then((source) => {
      if (source && !isGone) setAddress((made = URL.createObjectURL(source)));
    });
    return () => {
      isGone = true;
      if (made) URL.revokeObjectURL(made);
    };
  }, [picture]);
  return (
    <ModalFrame title={t("picture")} testId="picture-viewer">
      {address && <img className="zrv-viewed-picture" src={address} alt={t("picture")} />}
    </ModalFrame>
  );
}
