import { lazyComponent } from "@zorvy/editor-shared";
import { pictureAddress } from "../../addresses/webAddress.ts";
import { pictograms } from "./pictograms.ts";

// What cleans it is large, and most menus don't need it.
const ForeignGlyph = lazyComponent(() => import("./ForeignGlyph.tsx"), "ForeignGlyph");

/** The sign of a service: what its server has sent, as markup or the address of a picture, or else our own. */
export function ServiceIcon({ id, icon = "" }: { id: string; icon?: string }) {
  if (/<svg[\s/>]/i.test(icon)) return <ForeignGlyph markup={icon} />;
  const address = pictureAddress(icon);
  if (address) return <img className="tessel-icon" src={address} alt="" referrerPolicy="no-referrer" />;
  return (
    <svg className="tessel-icon" viewBox="0 0 256 256" fill="currentColor" aria-hidden focusable="false">
      <path d={pictograms.get(id)} />
    </svg>
  );
}
