import type { FileAccess } from '../host/FileAccess';
import type { Handle } from './RequestTable';

export function registerFileIpc(handle: Handle, files: FileAccess): void {
  handle('file:showSaveDialog', (sender, options) => files.showSaveDialog(sender, options));
  handle('file:showOpenDialog', (sender, options) => files.showOpenDialog(sender, options));
  handle('file:writeFile', (sender, path, content) => files.writeFile(sender, path, content));
  handle('file:readFile', (sender, path) => files.readFile(sender, path));
}
