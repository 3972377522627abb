/**
 * An attribute for an item of a numbered list with its displayed number, such as "2.1.", because HTML lists can only
 * count from 1.
 */
export const ITEM_LABEL_ATTRIBUTE = "data-zrv-label";
