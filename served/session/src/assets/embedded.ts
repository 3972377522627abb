/** Stands for the user in the ids of pictures that come with a snapshot, all in one stream. */
export const EMBEDDED = -2;

/** The snapshot's files with that stream, and with the media type of each picture. */
export const COLLECTION_FILE = "embedded-assets.sdrf";
export const COLLECTION_TYPES_FILE = "embedded-asset-types.json";
