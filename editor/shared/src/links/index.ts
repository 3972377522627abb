/** Shared code for the links of all editors. `LinkBar` is exported by `controls.ts`. */
export { isCopyable, isOpenable, readAddress, readHref } from "./addresses.ts";
export { copyAddress, openAddress } from "./followAddress.ts";
export { linkCommandProps } from "./linkCommandProps.ts";
