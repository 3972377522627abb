/** The entry of the window that shows text documents. */
import { getLocale } from "@zorvy/i18n";
import { createRoot } from "react-dom/client";
import { NoDocument } from "./NoDocument.tsx";

document.documentElement.lang = getLocale();
createRoot(document.getElementById("root")!).render(<NoDocument />);
