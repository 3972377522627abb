import * as v from "valibot";
import { selectTexts } from "../content/texts.ts";
import { imageStoreSchema, type Promo, type SelectedPromo, selectedPromoSchema } from "../records/Promo.ts";
import type { PromoHost } from "./PromoHost.ts";

const KEY = "flyerbox_saved_promo";
const LIFETIME_MS = 300_000;

/** Prefixes of error messages in the console. */
const SAVING = "checkAndSerializePromo failed:";
const TAKING = "parseSerizalizedPromos failed:";

const savedSchema = v.object(
  {
    promo: selectedPromoSchema,
    date: v.number("SerializedPromos[id].date must be a number"),
    translations: v.unknown(),
    imageStore: v.optional(imageStoreSchema, {}),
  },
  "SerializedPromos[id] must be a defined object",
);
type SavedPromo = v.InferOutput<typeof savedSchema>;

/** Returns whether a promotion may be shown at an address. */
export function matchesAddress({ showOnURL }: Promo, address: string): boolean {
  if (!showOnURL?.string) return true;
  const { string, method } = showOnURL;
  let decoded: string;
  try {
    decoded = decodeURIComponent(address);
  } catch {
    return false;
  }
  if (method === "includes") return decoded.includes(string);
  if (method === "notIncludes") return !decoded.includes(string);
  if (method === "startsWith") return decoded.startsWith(string);
  if (method === "endsWith") return decoded.endsWith(string);
  if (method === "equals") return decoded === string;
  return method === "notEquals" && decoded !== string;
}

/**
 * Saves a promotion with its texts and pictures for five minutes, until a web page with a matching address is opened.
 */
export function savePromo(selected: SelectedPromo, host: Pick<PromoHost, "translations" | "imageStore">): void {
  const translations = selectTexts(host.translations, selected.promo);
  const { pictures = [], backgrounds = [], backgroundsCss = [], icons = [], animations = [] } = host.imageStore ?? {};
  const imageStore = { pictures, backgrounds, backgroundsCss, icons, animations };
  const entry = { promo: selected, date: Date.now(), translations, imageStore };
  write(SAVING, { ...read(SAVING), [selected.promo.name]: entry });
}

/** Removes and returns the first saved promotion for this address. Returns `undefined` if there is none. */
export function takeSavedPromo(): SavedPromo | undefined {
  const saved = read(TAKING);
  const [name = "", found] =
    Object.entries(saved).find(([, { promo }]) => matchesAddress(promo.promo, location.href)) ?? [];
  // `saved` doesn't include expired promotions, so writing it removes them.
  const { [name]: _, ...rest } = saved;
  write(TAKING, rest);
  return found;
}

type Saved = Readonly<Record<string, SavedPromo>>;

/** Returns the saved promotions without expired and malformed ones. Errors are logged to the console. */
function read(task: string): Saved {
  try {
    const entries = Object.entries(JSON.parse(localStorage.getItem(KEY) ?? "{}")).flatMap(([name, entry]) => {
      const { success, output, issues } = v.safeParse(savedSchema, entry);
      if (!success) console.error(task, new v.ValiError(issues));
      return success && Date.now() - output.date < LIFETIME_MS ? [[name, output] as const] : [];
    });
    return Object.fromEntries(entries);
  } catch (error) {
    console.error(task, error);
    return {};
  }
}

function write(task: string, saved: Saved): void {
  try {
    if (Object.keys(saved).length) localStorage.setItem(KEY, JSON.stringify(saved));
    else localStorage.removeItem(KEY);
  } catch (error) {
    console.error(task, error);
  }
}
