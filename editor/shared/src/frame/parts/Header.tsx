/*
 * Lays out the top row from fixed parts and from slots that features fill. A contributed logo
 * replaces the built-in one, which is a button or a plain image depending on the registered
 * actions.
 */
import { actionTable } from "../../actions/ActionTable.ts";
import { ActionButton } from "../../controls/ActionButton.tsx";
import { ModeSelector } from "../../mode/ModeSelector.tsx";
import { TitleInput } from "../../title/TitleInput.tsx";
import { frameStore } from "../FrameStore.ts";
import { Slot } from "../Slot.tsx";
import { MainMenu } from "./MainMenu.tsx";

/** The top row of the window. */
export function Header() {
  return (
    <>
      {frameStore.contributions(({ slots }) => slots?.logo).length ? <Slot name="logo" /> : <Logo />}
      <MainMenu />
      <div className="zrv-file" data-entered-last>
        <TitleInput />
        <Slot name="besideTitle" />
      </div>
      <Slot name="headerRight" />
      <ModeSelector />
    </>
  );
}

/** The logo, which opens the start window if there is one. */
function Logo() {
  const logo = <img src={document.querySelector<HTMLLinkElement>("link[rel=icon]")?.href} alt="" />;
  // The action is found by its name alone, so renaming it would turn the button into a plain image
  // without any error.
  const openMain = actionTable.actions.find(({ name }) => name === "openMain");
  if (!openMain) return <span className="zrv-logo">{logo}</span>;
  return (
    <ActionButton action={openMain} place="Header" icon={undefined} className="zrv-logo" tabIndex={-1}>
      {logo}
    </ActionButton>
  );
}
