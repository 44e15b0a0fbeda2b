import type { DataProxy } from '../grid/model/DataProxy';
import type { DesignHost } from './contracts';
import { openSettings, type SettingsDialog } from './settings';

/** Asks for settings, and writes what the user has changed as one step; what he left alone stays as it is. */
export async function editSettings<Value extends object>(
  host: Pick<DesignHost, 'edit'>,
  dialog: SettingsDialog<Value>,
  value: Value,
  write: (data: DataProxy, changed: Partial<Value>, whole: Value) => void,
): Promise<void> {
  const answer = await openSettings(dialog, value);
  if (!answer || Object.keys(answer.changed).length === 0) return;
  host.edit((data) => write(data, answer.changed, answer.value));
}
