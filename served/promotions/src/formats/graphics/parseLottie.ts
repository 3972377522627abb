import { parsePictureUrl } from "@zorvy/services-menu";

/**
 * Layers with higher numbers are ignored. The lower ones are compositions, solid colours, pictures, empty layers and
 * shapes.
 */
const LAST_DRAWN_LAYER = 4;
const EMPTY_LAYER = 3;

/**
 * Parses an animation from a service, and removes everything that could affect the rest of the web page: fonts and
 * text, which needs them; sounds; ids and class names; and other files than pictures from safe servers.
 */
export function parseLottie(text: string, address: string): Record<string, unknown> {
  return JSON.parse(text, (key, value) => {
    switch (key) {
      case "fonts":
      case "chars":
      case "segments":
      case "ln":
      case "cl":
        return undefined;
      case "sc":
        return /^#[\da-f]{3,8}$/i.test(value) ? value : undefined;
      case "layers":
        // Keep the layer's position, because other layers refer to it by index.
        return value.map((layer: Layer) => (layer.ty <= LAST_DRAWN_LAYER ? layer : { ...layer, ty: EMPTY_LAYER }));
      case "assets":
        return value.filter((asset: Asset) => asset.layers || asset.p).map((asset: Asset) => safeAsset(asset, address));
      default:
        return value;
    }
  });
}

interface Layer {
  readonly ty: number;
}

interface Asset {
  readonly layers?: unknown;
  /** The address of a picture, and that of its folder. */
  readonly p?: string;
  readonly u?: string;
  /** If it is 1, `p` is used as it is, without the folder. */
  readonly e?: number;
  /** Set if the asset isn't a picture. */
  readonly t?: unknown;
}

function safeAsset(asset: Asset, address: string): Asset {
  if (asset.layers) return asset;
  const picture = `${asset.u ?? ""}${asset.p}`;
  return { ...asset, t: undefined, e: 1, p: parsePictureUrl(URL.parse(picture, address)?.href) ?? "" };
}
