import { lazy } from "react";
import { definePlugin } from "../../host/Plugin.ts";
import { treeWindow } from "../tree/treeWindow.tsx";
import { FieldInspector } from "./FieldInspector.ts";

const FieldsView = lazy(async () => ({ default: (await import("./FieldsView.tsx")).FieldsView }));

/** Adds a tab with the evaluations of fields to the window with the document's tree. */
export const fieldsTab = definePlugin({
  id: "quarvel.fields",
  meta: { title: "Fields", description: "Вычисления полей документа и песочница для инструкций.", order: 62 },
  async init(context) {
    const inspector = new FieldInspector();
    context.un(inspector.start());
    // biome-ignore lint/correctness/useHookAtTopLevel: It is no hook.
    const { windowId } = await context.usePlugin(treeWindow.id);
    context.addTab({
      window: windowId,
      id: "quarvel.fields.view",
      title: "Fields",
      order: 20,
      render: () => <FieldsView inspector={inspector} />,
    });
  },
});
