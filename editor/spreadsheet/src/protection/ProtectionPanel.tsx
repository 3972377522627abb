/*
 * Shows a protection switch for each worksheet of the workbook and, below, a switch that unlocks
 * the selected cells. The switches keep no state: they show what the model says, and a click runs
 * a command or cell change that updates it. Lifting a protection that has a password takes a
 * detour through a form, which calls back once the password is right. Cells can be locked or
 * unlocked only while their sheet is unprotected, so the usual order is to open cells first and
 * then protect the sheet.
 */
import { Button, Switch, TextField, Typography } from "@zorvy/design-system";
import { appStore, runInSlices } from "@zorvy/editor-shared";
import { hasPassword, isPasswordOf, setCellsLocked, setSheetProtection, styleAt } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { type FormEvent, useEffect, useRef, useState } from "react";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";
import "./ProtectionPanel.css";

/** The panel that protects sheets and unlocks cells in them. */
export const ProtectionPanel = observer(() => {
  const { worksheet } = commandManager.model;
  // Sheet and Cells assert that their worksheet exists, so the checks here must stay: an entry of
  // the sheet list without a worksheet gets no switch.
  return (
    <>
      <Typography as="p" color="secondary">
        {t("about")}
      </Typography>
      <ul className="zrv-protection" aria-label={t("sheets")}>
        {sheetsStore.sheets.map(
          ({ sheetId, name = "" }, sheet) => worksheet[sheet] && <Sheet key={sheetId} sheet={sheet} name={name} />,
        )}
      </ul>
      {sheetsStore.worksheet && <Cells />}
    </>
  );
});

const Sheet = observer(({ sheet, name }: { sheet: number; name: string }) => {
  const [isAsking, setAsking] = useState(false);
  const { sheetProtection: protection } = commandManager.model.worksheet[sheet]!;
  // A sheet can have a protection element that isn't in force, so the flag decides and not the
  // element's presence.
  const isProtected = protection?.sheet ?? false;
  const protect = (isOn: boolean) => {
    setAsking(false);
    commandManager.change({ actionName: isOn ? "ProtectSheet" : "UnprotectSheet" }, (context) =>
      setSheetProtection(context, sheet, { sheet: isOn }),
    );
  };
  // If a password is needed, the click only opens or closes the form, and the switch stays on
  // because the model hasn't changed. The form also disappears when the protection ends in some
  // other way.
  return (
    <li>
      <Switch
        label={name}
        testId={`protect-${sheet}`}
        isSelected={isProtected}
        isDisabled={appStore.isReadonly}
        onChange={(isOn) => (!isOn && protection && hasPassword(protection) ? setAsking(!isAsking) : protect(isOn))}
      />
      {isAsking && isProtected && <Password sheet={sheet} onRight={() => protect(false)} />}
    </li>
  );
});

function Password({ sheet, onRight }: { sheet: number; onRight(): void }) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current!.focus(), []);
  const [password, setPassword] = useState("");
  // Undefined until the first attempt and again after each edit of the text.
  const [state, setState] = useState<"checking" | "wrong">();
  const check = async (event: FormEvent) => {
    // Without this, the browser would submit the form itself and reload the page.
    event.preventDefault();
    const { sheetProtection } = commandManager.model.worksheet[sheet]!;
    setState("checking");
    // The check runs in slices, so the panel stays responsive; meanwhile the "checking" state
    // disables the button against a second submission.
    const isRight = await runInSlices(isPasswordOf(sheetProtection!, password));
    // The callback lifts the protection and thereby removes this form, so no state needs
    // resetting.
    if (isRight) onRight();
    else setState("wrong");
  };
  return (
    <form onSubmit={check}>
      <TextField
        ref={field}
        type="password"
        label={t("password")}
        testId="sheet-password"
        value={password}
        error={state === "wrong" ? t("wrong_password") : undefined}
        onChange={(text) => {
          setPassword(text);
          setState(undefined);
        }}
      />
      <Button type="submit" isDisabled={!password || state === "checking"} testId="lift-protection">
        {t("lift")}
      </Button>
    </form>
  );
}

const Cells = observer(() => {
  const worksheet = sheetsStore.worksheet!;
  const [row, column] = selectionStore.activeCell;
  // Locking is part of the cell's style. A style without protection settings leaves this
  // undefined.
  const { protection } = commandManager.model.styleSheet.cellXfs.xf[styleAt(worksheet, row, column)] ?? {};
  const { isProtected } = sheetsStore;
  // Cells are locked by default in the file format, so only an explicit false counts as open. The
  // switch reflects the active cell but changes the whole selection: if B2 is active and open and
  // B3 is locked, switching off leaves both locked.
  return (
    <section className="zrv-protection-cells">
      <Typography typography="body-md-medium">{t("cells")}</Typography>
      <Switch
        label={t("open")}
        testId="open-cells"
        isSelected={protection?.locked === false}
        isDisabled={isProtected || appStore.isReadonly}
        onChange={(isOpen) =>
          changeCells(isOpen ? "OpenCells" : "LockCells", selectedPaths(), (context, paths) =>
            setCellsLocked(context, paths, !isOpen),
          )
        }
      />
      {isProtected && (
        <Typography as="p" typography="body-sm-regular" color="secondary">
          {t("lift_first")}
        </Typography>
      )}
    </section>
  );
});
