import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { APP_NAME } from './appName';
import type { FileDialog } from './dialogs';

/** Linux without a desktop portal. */
export async function chooseWithZenity({
  kind,
  multiple,
  filters,
  name,
  folder,
  parent,
}: FileDialog): Promise<string[]> {
  return run('zenity', [
    '--file-selection',
    `--title=${APP_NAME}`,
    `--filename=${join(folder, name || '/')}`,
    ...(kind === 'save' ? ['--save', '--confirm-overwrite'] : []),
    ...(kind === 'folder' ? ['--directory'] : []),
    ...(multiple ? ['--multiple', '--separator=\n'] : []),
    ...filters.map((filter) => `--file-filter=${filter.name} | ${filter.patterns.join(' ')}`),
    ...(parent ? [`--attach=${parent}`, '--modal'] : []),
  ]);
}

const MAC_SCRIPT = `
on run {kind, suggested, place, several}
  set place to POSIX file place
  if kind is "save" then return POSIX path of (choose file name default name suggested default location place)
  if kind is "folder" then return POSIX path of (choose folder default location place)
  set chosen to choose file default location place multiple selections allowed (several is "true")
  set paths to ""
  repeat with one in (chosen as list)
    set paths to paths & POSIX path of one & linefeed
  end repeat
  return paths
end run`;

/** macOS. */
export async function chooseWithScript({ kind, multiple, name, folder }: FileDialog): Promise<string[]> {
  return run('osascript', ['-e', MAC_SCRIPT, kind, name, folder, String(multiple)]);
}

// What the page has suggested comes in through the environment, so that it can't become part of the script.
const WINDOWS_SCRIPT = `
[Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Windows.Forms
if ($env:KIND -eq 'folder') {
  $dialog = New-Object Windows.Forms.FolderBrowserDialog
  if ($dialog.ShowDialog() -eq 'OK') { $dialog.SelectedPath }
  exit
}
if ($env:KIND -eq 'save') { $dialog = New-Object Windows.Forms.SaveFileDialog }
else { $dialog = New-Object Windows.Forms.OpenFileDialog; $dialog.Multiselect = $env:MULTIPLE -eq 'true' }
$dialog.FileName = $env:NAME
$dialog.InitialDirectory = $env:FOLDER
$dialog.Filter = $env:FILTER
if ($dialog.ShowDialog() -eq 'OK') { $dialog.FileNames }`;

/** Windows. */
export async function chooseWithPowerShell({ kind, multiple, filters, name, folder }: FileDialog): Promise<string[]> {
  const parts = filters.map((filter) => `${filter.name}|${filter.patterns.join(';')}`);
  const settings = { KIND: kind, MULTIPLE: String(multiple), NAME: name, FOLDER: folder, FILTER: parts.join('|') };
  return run('powershell.exe', ['-NoProfile', '-STA', '-Command', WINDOWS_SCRIPT], settings);
}

// The text comes in through the environment, so that it can't become part of the script.
const WINDOWS_MESSAGE = `
Add-Type -AssemblyName System.Windows.Forms
[void][Windows.Forms.MessageBox]::Show($env:MESSAGE)`;
const MAC_MESSAGE = 'on run {message}\ndisplay alert message\nend run';

/** Tells the user something when the client has no window of its own. Fails where the system has no program for that. */
export async function showMessage(message: string): Promise<void> {
  if (process.platform === 'darwin') await run('osascript', ['-e', MAC_MESSAGE, message]);
  else if (process.platform === 'win32')
    await run('powershell.exe', ['-NoProfile', '-STA', '-Command', WINDOWS_MESSAGE], { MESSAGE: message });
  else
    await run('zenity', ['--error', '--no-markup', `--title=${APP_NAME}`, `--text=${message}`]).catch(() =>
      run('notify-send', [APP_NAME, message]),
    );
}

/** The lines that a dialog program prints. All of them end with 1 when the user cancels. */
function run(program: string, args: string[], settings: Record<string, string> = {}): Promise<string[]> {
  return new Promise((resolve, reject) => {
    execFile(program, args, { env: { ...process.env, ...settings } }, (error, output) => {
      if (error && error.code !== 1) reject(error);
      else resolve(output.split(/\r?\n/).filter(Boolean));
    });
  });
}
