import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/**
 * No connection is made ahead of its request. Pages of authors may send nothing, but the name of a machine to connect to
 * can say what they show, and no policy of a page forbids that.
 */
const NEVER = 2;

/** Tells the browser of this profile, before it starts, what no switch of its command line says. */
export async function keepPreferences(profileDir: string): Promise<void> {
  const file = join(profileDir, 'Default', 'Preferences');
  const text = await readFile(file, 'utf8').catch(() => '{}');
  let preferences: Partial<Record<'net' | 'autofill' | 'history', Record<string, unknown>>>;
  try {
    preferences = JSON.parse(text);
  } catch {
    return; // the browser makes new ones, and they hold from the next start on
  }
  const { net, autofill, history } = preferences;
  const isKept = net?.network_prediction_options === NEVER && autofill?.profile_enabled === false;
  if (isKept && history?.saving_disabled) return;
  preferences.net = { ...net, network_prediction_options: NEVER };
  // What somebody has typed into a field is not offered to whoever logs in next.
  preferences.autofill = { ...autofill, profile_enabled: false };
  // Nor what he has opened, by its name.
  preferences.history = { ...history, saving_disabled: true };
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, JSON.stringify(preferences));
}
