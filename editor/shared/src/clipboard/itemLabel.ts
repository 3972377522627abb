/** On an item of a numbered list, the number that it shows: "2.1.". Elements for lists only count, each from 1. */
export const ITEM_LABEL = "data-zrv-label";
