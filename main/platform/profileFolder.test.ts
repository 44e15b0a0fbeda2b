/*
 * Checks where the profile goes for browsers that come from a snap and for those that don't, with
 * small files in a temporary folder standing in for the browsers.
 */
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { profileFolder, temporaryProfiles } from './profileFolder';

test('a browser from a snap has its profile where it can write, and each client has its own', () => {
  const folder = mkdtempSync(join(tmpdir(), 'movara-profile-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = (name: string, text: string) => {
    writeFileSync(join(folder, name), text);
    return join(folder, name);
  };
  const snap = join(folder, 'chromium');
  // The link resolves to a file called "snap", and that name alone decides; the file may be empty.
  symlinkSync(file('snap', ''), snap);
  // Recognized by "/snap/bin/" in its text. The next script is as short but lacks it.
  const wrapper = file('chromium-browser', '#!/bin/sh\nexec /snap/bin/chromium "$@"\n');
  const own = file('google-chrome', '#!/bin/sh\nexec /opt/google/chrome/chrome "$@"\n');

  const placeOf = (browser: string, data: string) => profileFolder(browser, data, '/home/li');
  expect(placeOf(own, '/home/li/.config/movara')).toBe('/home/li/.config/movara/browser');
  const places = [placeOf(snap, '/home/li/.config/movara'), placeOf(wrapper, '/tmp/movara')];
  expect(places.every((place) => /^\/home\/li\/snap\/chromium\/common\/movara\/movara-\w+$/.test(place))).toBe(true);
  // Both data folders end in "movara", so only the hash of the full path separates them.
  expect(places[0]).not.toBe(places[1]);
  expect(temporaryProfiles(snap, '/home/li')).toBe('/home/li/snap/chromium/common/movara');
  expect(temporaryProfiles(own, '/home/li')).toBe(tmpdir());
});
