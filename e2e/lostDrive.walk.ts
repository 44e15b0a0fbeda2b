/*
 * Checks that file calls which hang on one folder leave the rest of the client usable. A small C
 * library, compiled on the spot and loaded into the client ahead of libc, holds calls below the
 * drive's path while a marker stands beside the folder. The walk first sees the drive work, then
 * sets the marker, piles up lookups and tool calls, and expects other folders, tools and the
 * settings to answer meanwhile. At last it removes the marker, sees the drive recover, and ends
 * the client with a call still hanging.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

/** Lets every file call below a folder wait as long as the folder "gone" stands beside it: a drive that has gone. */
const LOST_DRIVE = `
#define _GNU_SOURCE
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <stdarg.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

static void wait_for(const char *path) {
  const char *drive = getenv("LOST_DRIVE");
  if (!drive || !path || strncmp(path, drive, strlen(drive))) return;
  char gone[4096];
  strcat(strcpy(gone, drive), ".gone");
  while (!syscall(SYS_access, gone, F_OK)) usleep(50000);
}
#define REAL(name) static __typeof__(&name) real; if (!real) real = dlsym(RTLD_NEXT, #name)

int open(const char *path, int flags, ...) { va_list more; va_start(more, flags); int mode = va_arg(more, int); REAL(open); wait_for(path); return real(path, flags, mode); }
int open64(const char *path, int flags, ...) { va_list more; va_start(more, flags); int mode = va_arg(more, int); REAL(open64); wait_for(path); return real(path, flags, mode); }
DIR *opendir(const char *path) { REAL(opendir); wait_for(path); return real(path); }
int scandir(const char *path, struct dirent ***list, int (*keep)(const struct dirent *), int (*order)(const struct dirent **, const struct dirent **)) { REAL(scandir); wait_for(path); return real(path, list, keep, order); }
int scandir64(const char *path, struct dirent64 ***list, int (*keep)(const struct dirent64 *), int (*order)(const struct dirent64 **, const struct dirent64 **)) { REAL(scandir64); wait_for(path); return real(path, list, keep, order); }
char *realpath(const char *path, char *out) { REAL(realpath); wait_for(path); return real(path, out); }
int access(const char *path, int mode) { REAL(access); wait_for(path); return real(path, mode); }
int mkdir(const char *path, mode_t mode) { REAL(mkdir); wait_for(path); return real(path, mode); }
int statx(int from, const char *path, int flags, unsigned mask, struct statx *out) { REAL(statx); wait_for(path); return real(from, path, flags, mask, out); }
int inotify_add_watch(int handle, const char *path, unsigned mask) { static int (*real)(int, const char *, unsigned); if (!real) real = dlsym(RTLD_NEXT, "inotify_add_watch"); wait_for(path); return real(handle, path, mask); }
long syscall(long number, ...) {
  va_list more; va_start(more, number);
  long a = va_arg(more, long), b = va_arg(more, long), c = va_arg(more, long), d = va_arg(more, long), e = va_arg(more, long), f = va_arg(more, long);
  static long (*real)(long, ...);
  if (!real) real = dlsym(RTLD_NEXT, "syscall");
  if (number == SYS_statx) wait_for((const char *)b);
  return real(number, a, b, c, d, e, f);
}
`;

/**
 * True only on Linux with a cc that runs. execFileSync throws if the command is missing or fails,
 * and the walk is skipped then; a Mac with a compiler gets false, too.
 */
function hasCompiler(): boolean {
  try {
    execFileSync('cc', ['--version']);
    return process.platform === 'linux';
  } catch {
    return false;
  }
}

walk.skipIf(!hasCompiler())('a network drive that has gone holds up nothing but itself', async ({ client, server }) => {
  const drive = join(client.userDataDir, 'drive');
  const library = join(client.userDataDir, 'lost-drive.so');
  mkdirSync(drive);
  writeFileSync(join(drive, 'sales.csv'), 'a,b');
  // The source comes through standard input, so "-xc" must name the language that a file ending
  // would tell otherwise.
  execFileSync('cc', ['-shared', '-fPIC', '-w', '-o', library, '-xc', '-', '-ldl'], { input: LOST_DRIVE });
  // Must come before logIn, because LD_PRELOAD takes effect when a process starts. The library
  // compares paths by prefix, so "drive.gone" would match "drive" as well; it looks for the marker
  // by a raw SYS_access, which its own syscall wrapper lets through, and so doesn't wait for
  // itself.
  Object.assign(client.env, { LD_PRELOAD: library, LOST_DRIVE: drive });
  const main = await client.logIn(server);
  await main.evaluate(async (path) => {
    const settings = window.DesktopBridge?.settings;
    await settings?.setLocalSpaces([...((await settings.getLocalSpaces()) ?? []), { id: 'd', name: '网盘', path }]);
  }, drive);
  const tree = main.getByRole('region', { name: '本地空间' });
  await tree.getByText('网盘').click();
  await tree.getByText('sales.csv').waitFor();
  // String as the second argument of then turns a rejection into its text, so a failed lookup can
  // be compared like a name.
  const ask = (path: string) =>
    main.evaluate((folder) => window.DesktopBridge?.localSpace.listTree(folder).then(({ name }) => name, String), path);
  const call = (conversation_id: string) =>
    server.areas.localTools.call({ tool_name: 'Ls', arguments: {}, conversation_id, requires_confirmation: false });
  // Ls is called without arguments, so it is this binding that leads the conversation to the
  // drive.
  await main.evaluate((path) => window.DesktopBridge?.agent.bindConversationWorkspace('c-lost', path), drive);

  // Written by the test's own process, which doesn't have the library loaded and so can't hang.
  writeFileSync(`${drive}.gone`, '');
  // Eight are more than the four threads that Node gives file calls by default. If these lookups
  // hung there, no file call elsewhere would get a turn. They aren't awaited yet, so the next
  // lookup meets them while they hang.
  const looks = Array.from({ length: 8 }, () => ask(drive));
  const tools = Array.from({ length: 3 }, () => call('c-lost'));
  expect(await ask(join(client.userDataDir, 'local-space'))).toBe('local-space');
  expect(await Promise.all(looks)).toEqual(looks.map(() => expect.stringContaining('没有响应')));
  for (const { finished } of tools) expect((await finished).action).toBe('failed');
  expect((await call('c1').finished).action).toBe('completed');
  await button(main, '客户端设置').click();
  await main.getByText('主题色').waitFor();

  rmSync(`${drive}.gone`);
  // Polls, as the client may need a moment to notice that the drive is back.
  await expect.poll(() => ask(drive)).toBe('drive');
  writeFileSync(`${drive}.gone`, '');
  // Left hanging on purpose while the client stops. The evaluate fails when its page goes away,
  // and without the catch that would be an unhandled rejection.
  ask(drive).catch(() => {}); // the client ends all the same
  await client.stop();
});
