/** The user id of pictures that belong to the snapshot. They are all downloaded in one stream. */
export const EMBEDDED_USER_ID = -2;

/** The files of a snapshot with the stream of its pictures, and with the media type of each picture. */
export const COLLECTION_FILE = "embedded-assets.sdrf";
export const COLLECTION_TYPES_FILE = "embedded-asset-types.json";
