/*
 * Shows Windows dialogs with Windows Forms, driven by PowerShell scripts. Each method hands `run`
 * a script and an object of values; `run` puts shared setup code before the script, starts
 * PowerShell and returns what the script printed. A message box prints the index of the pressed
 * button, a file dialog the chosen path. A failure or empty output becomes `null`, which the
 * message box turns into `cancelIndex`.
 */
import { runProgram } from "../system/runProgram.ts";
import type { DialogProgram } from "./DialogProgram.ts";
import type { FileFilter } from "./dialogs.ts";

/** The dialogs of Windows. Strings are passed in the environment, so that they can't become part of the script. */
export const powershell: DialogProgram = {
  async messageBox({ type, title, message, detail = "", buttons, defaultIndex, cancelIndex, signal }) {
    // The result must be the name of a member of `SystemIcons`: "error" becomes "Error", but
    // "info" has to be spelled out as "Information".
    const icon = type === "info" ? "Information" : type[0]!.toUpperCase() + type.slice(1);
    // The form's `Tag` holds the answer. It starts as `cancelIndex`, so closing the window without
    // pressing a button counts as cancelling. In the click handler, `$this` is the pressed button;
    // `$i` would already have its final value by then. `[void]` keeps the result of `ShowDialog`
    // out of the output, which must contain nothing but the index.
    const pressed = await run(
      `$form = New-Object Windows.Forms.Form -Property @{
        Text = $box.title; FormBorderStyle = 'FixedDialog'; MaximizeBox = $false; MinimizeBox = $false; TopMost = $true
        StartPosition = 'CenterScreen'; AutoSize = $true; AutoSizeMode = 'GrowAndShrink'; Padding = 16
        Font = [Drawing.SystemFonts]::MessageBoxFont
      }
      $rows = New-Object Windows.Forms.TableLayoutPanel -Property @{ AutoSize = $true; ColumnCount = 2 }
      $icon = New-Object Windows.Forms.PictureBox -Property @{
        Image = [Drawing.SystemIcons]::($box.icon).ToBitmap(); SizeMode = 'AutoSize'; Margin = 8
      }
      $bold = New-Object Drawing.Font($form.Font, [Drawing.FontStyle]::Bold)
      $message = New-Object Windows.Forms.Label -Property @{
        Text = $box.message; Font = $bold; AutoSize = $true; MaximumSize = '420,0'; UseMnemonic = $false; Margin = 8
      }
      $detail = New-Object Windows.Forms.Label -Property @{
        Text = $box.detail; AutoSize = $true; MaximumSize = '420,0'; UseMnemonic = $false; Margin = 8
      }
      $row = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; Anchor = 'Right' }
      $form.Tag = $box.cancelIndex
      for ($i = 0; $i -lt $box.buttons.Count; $i++) {
        $button = New-Object Windows.Forms.Button -Property @{
          Text = $box.buttons[$i]; AutoSize = $true; Tag = $i; UseMnemonic = $false
        }
        $button.Add_Click({ $form.Tag = $this.Tag; $form.Close() })
        $row.Controls.Add($button)
        if ($i -eq $box.defaultIndex) { $form.AcceptButton = $button; $form.ActiveControl = $button }
        if ($i -eq $box.cancelIndex) { $form.CancelButton = $button }
      }
      $rows.Controls.Add($icon, 0, 0); $rows.Controls.Add($message, 1, 0)
      $rows.Controls.Add($detail, 1, 1); $rows.Controls.Add($row, 1, 2)
      $form.Controls.Add($rows)
      [void]$form.ShowDialog()
      $form.Tag`,
      { icon, title, message, detail, buttons, defaultIndex, cancelIndex },
      signal,
    );
    // The first button arrives as the string "0", which is truthy, so `run` doesn't mistake it for
    // empty output.
    return pressed === null ? cancelIndex : Number(pressed);
  },

  openFile({ title, folder, filters }) {
    return run(FILE_DIALOG.replace("KIND", "Open"), { title, path: folder, filter: filterText(filters) });
  },

  saveFile({ title, defaultPath, filters }) {
    return run(FILE_DIALOG.replace("KIND", "Save"), { title, path: defaultPath, filter: filterText(filters) });
  },
};

/**
 * KIND is replaced by Open or Save to name the class. An existing folder as the path becomes the
 * starting folder; any other path is split into folder and proposed name. `AddExtension` is off so
 * that the name stays as typed. The topmost owner form is never shown itself, but brings the
 * dialog to the front. Cancelling prints nothing.
 */
const FILE_DIALOG = `$dialog = New-Object Windows.Forms.KINDFileDialog -Property @{
    Title = $box.title; Filter = $box.filter; AddExtension = $false
  }
  if ($box.path -and (Test-Path -LiteralPath $box.path -PathType Container)) { $dialog.InitialDirectory = $box.path }
  elseif ($box.path) {
    $dialog.InitialDirectory = [IO.Path]::GetDirectoryName($box.path)
    $dialog.FileName = [IO.Path]::GetFileName($box.path)
  }
  $owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }
  if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }`;

/**
 * Windows expects pairs of name and patterns, for example "Documents|*.docx;*.odt", with the same
 * bar between pairs.
 */
function filterText(filters: readonly FileFilter[]): string {
  return filters
    .map(({ name, extensions }) => `${name}|${extensions.map((extension) => `*.${extension}`).join(";")}`)
    .join("|");
}

/** Runs a script, in which `$box` contains the values of `box`. Returns its output. */
async function run(script: string, box: object, signal?: AbortSignal): Promise<string | null> {
  // `Stop` makes an error end the script instead of letting it continue with a half-built dialog.
  // The output is set to UTF-8 so that paths in any alphabet survive.
  const full = `$ErrorActionPreference = 'Stop'
    [Console]::OutputEncoding = [Text.Encoding]::UTF8
    Add-Type -AssemblyName System.Windows.Forms, System.Drawing
    [Windows.Forms.Application]::EnableVisualStyles()
    $box = $env:DIALOG_BOX | ConvertFrom-Json
    ${script}`;
  // Windows Forms dialogs need a single-threaded apartment, hence `-Sta`. `-EncodedCommand` takes
  // Base64 of UTF-16LE text and avoids quoting a script of many lines. Without `-NoProfile`, the
  // user's profile could add output.
  const words = ["-NoProfile", "-Sta", "-EncodedCommand", Buffer.from(full, "utf16le").toString("base64")];
  const environment = { DIALOG_BOX: JSON.stringify(box) };
  const { exitCode, text } = await runProgram("powershell.exe", words, environment, undefined, signal);
  return exitCode === 0 && text ? text : null;
}
