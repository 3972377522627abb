/** The entry of the print dialog's window. */
import { bindPageTable, printDialogChannels } from "@zorvy/desktop-ipc";
import { getLocale } from "@zorvy/i18n";
import { unwrap } from "@zorvy/utils";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { PrintDialog } from "./PrintDialog.tsx";

const api = bindPageTable(printDialogChannels());
const offer = unwrap(await api.GetOffer.ask());
document.documentElement.lang = getLocale();
const root = createRoot(document.getElementById("root")!);
// The window closes before the response arrives, so the error is expected.
flushSync(() =>
  root.render(<PrintDialog offer={offer} onAnswer={(choice) => api.Answer.ask(choice).catch(() => {})} />),
);
await api.Shown.ask();
