/*
 * Mounts the freeze warning in a React root of its own, and registers the cleanup with the
 * plugin's context.
 */
import { createRoot } from "react-dom/client";
import { definePlugin } from "../../host/Plugin.ts";
import { FreezeWarning } from "./FreezeWarning.tsx";

export const freezeWarningPlugin = definePlugin({
  id: "core.freezeWarning",
  enablePolicy: "off",
  meta: {
    title: "Freeze Warning",
    description: "Предупреждение о зависании основного потока в шапке приложения.",
    order: 40,
  },
  init({ un }) {
    const place = document.createElement("div");
    document.body.append(place);
    const root = createRoot(place);
    root.render(<FreezeWarning />);
    // Unmounting runs the cleanup of the component's effects, which ends its observer and timer.
    un(() => {
      root.unmount();
      place.remove();
    });
  },
});
