/** What fills the frame. It is loaded after the first page is painted, and brings the design system with it. */
import "./parts.css";

export { Header } from "./Header.tsx";
export { Layers } from "./Layers.tsx";
export { MainToolbar } from "./MainToolbar.tsx";
export { LeftPane, Sidebar } from "./SidePanes.tsx";
export { StatusBar } from "./StatusBar.tsx";
export { Toasts } from "./Toasts.tsx";
