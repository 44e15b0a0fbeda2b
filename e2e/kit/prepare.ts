import { buildWhatChanged } from '../../scripts/lib/build.mjs';
import { setUp } from '../../scripts/lib/setup.mjs';

/** Runs once before all walks: they walk through dist/. */
export default async function prepare(): Promise<void> {
  await setUp();
  await buildWhatChanged(['main', 'pages']);
}
