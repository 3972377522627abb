/** What the links of all editors have in common. `LinkBar` is among the controls. */
export { isCopyable, isOpenable, readAddress, readHref } from "./addresses.ts";
export { copyAddress, openAddress } from "./followAddress.ts";
export { linkLooks } from "./linkLooks.ts";
