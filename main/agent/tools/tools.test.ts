/*
 * Runs the local tools by name against a real folder and checks the text and details they return,
 * as well as the files they leave behind. Before each test a fresh `outside` folder is made with
 * `workspace` in it; the context allows reading and writing in the workspace alone, so whatever
 * lies beside it is out of bounds. `put` prepares files there, and `run` builds the tools anew
 * from the current `context`, so a test may replace the context before it calls. Processes, pipes,
 * links and a web server on the loopback address are real, which is why `python3` and the usual
 * Unix commands must be installed.
 */
import { execFileSync, spawn } from 'node:child_process';
import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { zipSync } from 'fflate';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { DATED_CELLS, datedWorkbook, shownDates } from '../../../e2e/kit/datedWorkbook';
import type { LocalExecutionContext } from '../contracts';
import { makeTestFolder } from '../testHost';
import { globToRegExp } from './globToRegExp';
import { buildToolMap, getLocalToolSchemas, ServerBridge } from './index';
import { stripHtml } from './stripHtml';
import { sheetNames } from './writeLocalExcel';

const python = execFileSync('python3', ['-c', 'import sys; print(sys.executable)']).toString().trim();

let outside: string;
let root: string;
let context: LocalExecutionContext;
beforeEach(() => {
  outside = makeTestFolder('tools');
  root = join(outside, 'workspace');
  mkdirSync(root);
  // The folder handed to `buildToolMap` in `run` gets a `python/bin/python3`, a link to the
  // interpreter that the machine already has.
  mkdirSync(join(outside, 'python', 'bin'), { recursive: true });
  symlinkSync(python, join(outside, 'python/bin/python3'));
  context = { read_roots: [root], write_root: root, cwd: root, conversation_id: 'c-1', mode: 'conversation' };
});
afterEach(() => rmSync(outside, { recursive: true, force: true }));

const put = (name: string, content: string | Buffer) => {
  // Joining `..` to the file's path gives its parent folder, so `b/c/3.xlsx` creates `b/c` first.
  mkdirSync(join(root, name, '..'), { recursive: true });
  writeFileSync(join(root, name), content);
};

/**
 * This bridge serves to build the tools. The test of platform data makes its own, with prepared
 * answers.
 */
const server = new ServerBridge('http://localhost:1/', 't', { deviceName: 'd', fetch, log: console });

/**
 * A rejection of the tool passes through unchanged, so that tests can match its message.
 */
async function run(name: string, input: Record<string, unknown>, signal?: AbortSignal) {
  const tool = buildToolMap(context, server, [outside]).get(name);
  const result = await tool!.execute('call', input, signal);
  return { text: result.content[0].text, details: result.details };
}

test('the server learns the tools in their order, each with a schema', () => {
  const schemas = getLocalToolSchemas(buildToolMap(context, server, []));
  // Joined names make the order part of the check. `run_script` is listed even though no folder
  // was given for Python.
  expect(schemas.map(({ name }) => name).join(' ')).toBe(
    'Read Write Edit Glob Ls Bash NotebookRead NotebookEdit WebFetch preview_excel_file write_local_excel run_script fetch_table_data fetch_form_data',
  );
  expect(schemas.every(({ schema }) => schema.type === 'object' && schema.properties)).toBe(true);
});

describe('files', () => {
  test.each([
    ['a\r\nb\n', {}, 'a\nb\n', 3, 3],
    ['a\r\nb\n', { offset: 2, limit: 1 }, 'b', 1, 3],
    ['a\nb\nc', { offset: 2, limit: 9 }, 'b\nc', 2, 3],
    ['a\nb', { offset: 5 }, '', 0, 2],
    ['\uFEFF一\n二', { offset: 0, limit: 1 }, '\uFEFF一', 1, 2],
    ['', {}, '', 1, 1],
    [Buffer.from('d0d5c3fb0ad5c5c8fd', 'hex'), { offset: 2 }, '张三', 1, 2],
    [Buffer.from('\ufeff姓名\r\n张三', 'utf16le'), { offset: 2 }, '张三', 1, 2],
    [Buffer.concat([Buffer.from('一二三\n'), Buffer.from([0xff])]), { limit: 1 }, '一二三', 1, 2],
  ])('Read of %j with %j', async (content, options, text, returnedLines, totalLines) => {
    put('file.txt', content);
    const result = await run('Read', { path: 'file.txt', ...options });
    expect(result).toMatchObject({ text, details: { returnedLines, totalLines } });
  });

  test('Read names the tool for what is no text', async () => {
    put('a.xlsx', Buffer.from(zipSync({ a: new Uint8Array(1) })));
    await expect(run('Read', { path: 'a.xlsx' })).rejects.toThrow('preview_excel_file');
  });

  test('Read finds lines that cross the pieces in which a large file is read', async () => {
    // The lines make up a little over 1 MB, mostly 12 bytes each with two characters of three
    // bytes. A border between pieces can thus fall inside a line and even inside a character.
    const lines = Array.from({ length: 90_000 }, (_, index) => `第${index + 1}行`);
    put('large.txt', lines.join('\n'));
    const { text } = await run('Read', { path: 'large.txt', offset: 20_000, limit: 60_000 });
    // Comparing first and expecting `true` keeps a failure from printing a difference of 60,000
    // lines.
    expect(text === lines.slice(19_999, 79_999).join('\n')).toBe(true);
  });

  test('Edit applies its edits in order, and a failed one leaves the file as it was', async () => {
    put('file.txt', 'one two aaa');
    // The text goes from `one two aaa` to `three $& two aaa`, then `3 $& two aaa`, then `3 $& two
    // ba`. `$&` must stay as written, though `String.replace` would put the match in its place.
    // `aa` also fits `aaa` at its second letter, but such an overlap doesn't count as a second
    // occurrence. Both spellings of the keys are accepted.
    await run('Edit', {
      path: 'file.txt',
      edits: [
        { oldText: 'one', newText: 'three $&' },
        { old_text: 'three', new_text: '3' },
        { oldText: 'aa', newText: 'b' },
      ],
    });
    expect(readFileSync(join(root, 'file.txt'), 'utf8')).toBe('3 $& two ba');
    // In the first case the edit of `3` would succeed and the next one fails. The unchanged file
    // shows that nothing is saved until every edit has found its text.
    const failures: [unknown, string][] = [
      [
        [
          { oldText: '3', newText: '4' },
          { oldText: 'gone', newText: '' },
        ],
        'Edit oldText was not found',
      ],
      [[{ oldText: ' ', newText: '' }], 'Edit oldText appears more than once'],
      [[{ newText: 'x' }], 'Edit oldText must not be empty'],
    ];
    for (const [edits, message] of failures) {
      await expect(run('Edit', { path: 'file.txt', edits })).rejects.toThrow(message);
    }
    expect(readFileSync(join(root, 'file.txt'), 'utf8')).toBe('3 $& two ba');
  });

  test('Edit finds lines as Read shows them, and a file keeps its line ends', async () => {
    put('windows.txt', 'one\r\ntwo\r\nthree\r\n');
    put('mixed.txt', 'one\r\ntwo\nthree');
    // The searched text has plain `\n`, though `windows.txt` has `\r\n` at that place. Inserted
    // lines take the `\r\n` of that file, while in `mixed.txt` they get the `\n` that stood
    // between the replaced lines, and the `\r\n` before them stays.
    const edits = [{ oldText: 'two\nthree', newText: '2\n3\n4' }];
    await run('Edit', { path: 'windows.txt', edits });
    await run('Edit', { path: 'mixed.txt', edits });
    expect(readFileSync(join(root, 'windows.txt'), 'utf8')).toBe('one\r\n2\r\n3\r\n4\r\n');
    expect(readFileSync(join(root, 'mixed.txt'), 'utf8')).toBe('one\r\n2\n3\n4');
  });

  test('a call without its text empties no file', async () => {
    put('a.txt', 'kept');
    put('a.ipynb', '{"cells":[{"source":"kept"}]}');
    // A missing, null or structured content must be refused, not turned into an empty or made-up
    // text.
    for (const content of [undefined, null, { a: 1 }]) {
      await expect(run('Write', { path: 'a.txt', content })).rejects.toThrow('content must be a text');
    }
    await expect(run('NotebookEdit', { path: 'a.ipynb', cell_index: 0 })).rejects.toThrow('source must be a text');
    expect(readFileSync(join(root, 'a.txt'), 'utf8')).toBe('kept');
  });

  test('Edit refuses a file in another encoding instead of destroying it', async () => {
    // The last byte is a plain `A`, which would be found in nearly any decoding. The refusal must
    // therefore come from the encoding and not from a failed search.
    const gbk = Buffer.from([0xd6, 0xd0, 0xce, 0xc4, 0x41]);
    put('gbk.txt', gbk);
    await expect(run('Edit', { path: 'gbk.txt', edits: [{ oldText: 'A', newText: 'B' }] })).rejects.toThrow('UTF-8');
    expect(readFileSync(join(root, 'gbk.txt')).equals(gbk)).toBe(true);
    expect((await run('Read', { path: 'gbk.txt' })).text).toContain('A');
  });

  test.each([
    ['**/*.xlsx', 'b/c/3.xlsx b/2.xlsx 1.xlsx'],
    ['*.{xlsx,csv}', '1.xlsx [a].csv a.csv'],
    ['b/**', 'b/c/3.xlsx b/2.xlsx'],
    ['b\\**\\2.xlsx', 'b/2.xlsx'],
    ['*', '.hidden 1.xlsx [a].csv a.csv'],
    ['?.{csv,tsv}', 'a.csv'],
    ['[a].csv', '[a].csv'],
    ['**', '.hidden [a].csv b/c/3.xlsx b/2.xlsx bb/4.txt 1.xlsx a.csv'],
  ])('Glob %s', async (pattern, expected) => {
    for (const file of [
      '1.xlsx',
      'a.csv',
      '[a].csv',
      '.hidden',
      'b/2.xlsx',
      'b/c/3.xlsx',
      'bb/4.txt',
      'node_modules/x.xlsx',
      'b/.git/y.xlsx',
    ])
      put(file, '');
    // The link leads to the parent of the workspace, so a search that followed it would come back
    // to the same files again and again.
    symlinkSync(outside, join(root, 'link'));
    expect((await run('Glob', { pattern })).text.split('\n').sort()).toEqual(expected.split(' ').sort());
  });

  // With the `c` that the test adds, each pattern can match the letters in a great many ways and
  // then fails at the end of the name. A matcher that backtracks would try them all.
  test.each(['*a'.repeat(5), '**a'.repeat(5), '{*a,*b}'.repeat(5), '**/*a*a/'.repeat(4)])(
    'Glob %s takes no longer for a name that almost fits',
    (pattern) => {
      expect(globToRegExp(`${pattern}c`).test('a'.repeat(500))).toBe(false); // trying every way takes many minutes
    },
  );

  test('Glob and Ls cut their lists and say so; Glob stops when it is cancelled', async () => {
    // The folders are created as b, a, c, so `a/` and `b/` show that the list is sorted before it
    // is cut. `count` still tells all three.
    for (const name of ['b', 'a', 'c']) put(`${name}/file`, '');
    expect(await run('Ls', { limit: 2 })).toEqual({ text: 'a/\nb/', details: { count: 3, truncated: true } });
    expect(await run('Glob', { pattern: '**', limit: 1 })).toEqual({
      text: 'a/file',
      details: { count: 3, truncated: true },
    });
    expect((await run('Ls', { path: 'a' })).text).toBe('file');
    await expect(run('Glob', { pattern: '**' }, AbortSignal.abort())).rejects.toThrow('abort');
  });

  test('a search keeps few of its folders open, since a process may open only so many files', async () => {
    for (let place = 0; place < 500; place++) put(`${place}/file`, '');
    // The system lists the open files of this process as a folder. Reading that folder opens one
    // more, but this happens in every count and so drops out of the difference.
    const countOpen = () => readdirSync(process.platform === 'linux' ? '/proc/self/fd' : '/dev/fd').length;
    const before = countOpen();
    let most = before;
    const counting = setInterval(() => {
      // The timer gets its turn only while the search waits for the disk, so this samples the
      // number and may miss a short peak.
      most = Math.max(most, countOpen());
    }, 0);
    expect((await run('Glob', { pattern: '**/file', limit: 500 })).text.split('\n')).toHaveLength(500);
    clearInterval(counting);
    expect(most - before).toBeLessThan(100);
  });

  test('a pipe among the files stops no tool, and neither does a line that never ends', async () => {
    // Opening a pipe for reading waits until somebody writes to it, so a tool that opened it
    // without care would hang. One input carries the fields of all five tools.
    execFileSync('mkfifo', [join(root, 'pipe')]);
    for (const name of ['Read', 'Edit', 'Write', 'NotebookRead', 'preview_excel_file']) {
      const input = { path: 'pipe', content: '', edits: [{ oldText: 'a', newText: 'b' }] };
      await expect(run(name, input), name).rejects.toThrow('Not a regular file');
    }
    // The line has 17 MiB, of which 16 MiB are kept. The remaining 1 MiB is the 1,048,576 bytes in
    // the note.
    put('line.json', 'x'.repeat(17 * 1024 * 1024));
    const { text } = await run('Read', { path: 'line.json' });
    expect(text.slice(-60)).toMatch(/x\n\[output cut: 1048576 more bytes were dropped\]$/);
  });

  test('a written file keeps its mode, and nothing else is left in its folder', async () => {
    put('run.sh', 'old');
    // A usual umask of 022 would take the group's write bit from a newly created file, so 775
    // shows that the mode is carried over on purpose.
    chmodSync(join(root, 'run.sh'), 0o775);
    await run('Write', { path: 'run.sh', content: 'new' });
    expect(statSync(join(root, 'run.sh')).mode & 0o777).toBe(0o775);
    // A temporary file left beside the target would show up in this list.
    expect((await run('Ls', {})).text).toBe('run.sh');
  });

  // Nothing is write-protected for root.
  test.runIf(process.getuid?.())('a write-protected file stays as it is', async () => {
    put('a.txt', 'kept');
    // Replacing a file by renaming another over it needs write access to the folder alone. The
    // file's own mode therefore protects it only if the tool heeds it.
    chmodSync(join(root, 'a.txt'), 0o444);
    await expect(run('Write', { path: 'a.txt', content: 'new' })).rejects.toThrow('EACCES');
    expect(readFileSync(join(root, 'a.txt'), 'utf8')).toBe('kept');
  });

  test('no tool reads or writes outside the workspace, by whichever road', async () => {
    writeFileSync(join(outside, 'secret.txt'), 'secret');
    symlinkSync(outside, join(root, 'link'));
    // One path climbs out with `..`, one is absolute, and one looks local but passes through a
    // link. The last can't be recognised from its text; the link has to be resolved.
    for (const path of ['../secret.txt', join(outside, 'secret.txt'), 'link/secret.txt']) {
      for (const [name, input] of [
        ['Read', {}],
        ['Write', { content: 'x' }],
        ['Edit', { edits: [{ oldText: 'secret', newText: 'x' }] }],
        ['write_local_excel', { sheets: [{ name: 'a', rows: [] }] }],
        ['preview_excel_file', {}],
        ['NotebookEdit', { cell_index: 0, source: '' }],
      ] as const) {
        await expect(run(name, { path, ...input }), `${name} ${path}`).rejects.toThrow('outside');
      }
    }
    expect(readFileSync(join(outside, 'secret.txt'), 'utf8')).toBe('secret');
  });

  test('a folder that becomes a link while it or a file in it is read leads nowhere else', async () => {
    // Outside stands a `file` with the content `secret` and a `secret.txt`. Following the link
    // would thus show the word both in what `Read` returns and in the names that `Ls` lists.
    for (const name of ['file', 'secret.txt']) writeFileSync(join(outside, name), 'secret');
    put('folder/file', 'own');
    symlinkSync(outside, join(root, 'link'));
    // Four renames exchange the real folder with the link and bring them back, so the cycle can
    // repeat forever. In between, `folder` is the real folder, the link or absent.
    const steps = [
      ['folder', 'kept'],
      ['link', 'folder'],
      ['folder', 'link'],
      ['kept', 'folder'],
    ];
    // The renames run in a process of their own, so that they can fall between any two steps of a
    // tool in this one.
    const code = `for (;;) for (const step of ${JSON.stringify(steps)}) require('fs').renameSync(...step)`;
    const swap = spawn(process.execPath, ['-e', code], { cwd: root });
    const read = new Set<string>();
    for (let time = 0; time < 1000; time++) {
      for (const [name, path] of [
        ['Read', 'folder/file'],
        ['Ls', 'folder'],
      ] as const) {
        // A failed call is fine, since the folder is absent at times. Only the text of a
        // successful one could give something away. Hitting the right moment is a matter of
        // chance, hence the 1,000 rounds.
        read.add(
          await run(name, { path }).then(
            ({ text }) => text,
            () => '',
          ),
        );
      }
    }
    swap.kill();
    expect([...read].join()).not.toContain('secret');
  });

  test('a script stands in no list of processes', async () => {
    // The script looks for its own text in its command line, which other processes could list as
    // well. `False` means that it was handed over in another way.
    const script = 'print("own secret" in open("/proc/self/cmdline").read())';
    expect((await run('run_script', { script })).text).toContain('False');
  });
});

describe('Bash', () => {
  // Errors follow the normal output on a new line, but that line break is left out when there is
  // no normal output. `<root>` is filled in later, because these rows are built before
  // `beforeEach` has set `root`.
  test.each([
    ['printf out; printf err >&2', 'out\nerr', 0],
    ['printf err >&2', 'err', 0],
    ['exit 2', '', 2],
    ['pwd', '<root>\n', 0],
  ])('%s', async (command, text, exitCode) => {
    expect(await run('Bash', { command })).toEqual({
      text: text.replace('<root>', root),
      details: { exitCode, signal: null },
    });
  });

  test('a time-out ends the whole pipeline at once and keeps what was printed', async () => {
    // `$$` prints the shell's process number, which serves below as the number of its process
    // group. Ending just the shell would leave `sleep` and `cat` running, with the output still
    // open.
    const result = await run('Bash', { command: 'echo $$; echo before; (sleep 1000; echo x) | cat', timeout: 3 });
    expect(result.text).toContain('before');
    expect(result.details).toEqual({ exitCode: null, signal: 'SIGKILL' });
    const group = result.text.split('\n')[0];
    const alive = () => {
      const lines = execFileSync('ps', ['-eo', 'pgid,stat']).toString().split('\n');
      // A process in state Z has already ended and waits for its parent to collect it, so it
      // doesn't count as alive.
      return lines.filter((line) => line.trim().startsWith(`${group} `) && !line.includes('Z'));
    };
    await expect.poll(alive).toEqual([]);
  });

  test('a call cancelled before its start runs nothing; one cancelled later returns its output', async () => {
    await expect(run('Bash', { command: 'touch ran' }, AbortSignal.abort())).rejects.toThrow('abort');
    // `(empty)` shows that `touch ran` was never carried out.
    expect((await run('Ls', {})).text).toBe('(empty)');
    const cancel = new AbortController();
    const result = run('Bash', { command: 'echo early; touch begun; sleep 40' }, cancel.signal);
    // `begun` is created after `echo early`, so once it exists the text has been printed and must
    // be in the result.
    await expect.poll(() => existsSync(join(root, 'begun'))).toBeTruthy();
    cancel.abort();
    expect(await result).toEqual({ text: 'early\n', details: { exitCode: null, signal: 'SIGKILL' } });
  });

  test('endless output is cut and said to be cut', async () => {
    const { text } = await run('Bash', { command: 'head -c 40000000 /dev/zero | tr "\\0" x' });
    expect(text.length).toBeLessThan(17 * 1024 * 1024);
    // 40,000,000 printed bytes less the 16,777,216 that are kept leave 23,222,784.
    expect(text.slice(-60)).toContain('[output cut: 23222784 more bytes were dropped]');
  });
});

test('a notebook keeps everything but the edited source', async () => {
  const notebook = {
    metadata: { kernel: 'x' },
    cells: [{ cell_type: 'code', outputs: [1], source: ['a\n', 'b'], id: 'q' }, { source: 'x'.repeat(501) }],
    nbformat: 4,
  };
  // The number is put in as text, since it is beyond 2^53 and a JavaScript number would round it.
  // The file must hold the same digits after the edit.
  put('n.ipynb', JSON.stringify(notebook).replace('"kernel"', '"id":123456789012345678,"kernel"'));
  // A list of source lines is joined, a cell without a type is called unknown, and a source of 501
  // characters is cut to 500 with dots after it.
  expect((await run('NotebookRead', { path: 'n.ipynb' })).text).toBe(
    `# Cell 0 (code)\na\nb\n\n# Cell 1 (unknown)\n${'x'.repeat(500)}...`,
  );
  await run('NotebookEdit', { path: 'n.ipynb', cell_index: 0, source: 'new' });
  // The edited source is saved as one string with a line end, while the cell's outputs and id
  // stay.
  Object.assign(notebook.cells[0]!, { source: 'new\n' });
  expect(readFileSync(join(root, 'n.ipynb'), 'utf8')).toBe(
    JSON.stringify(notebook, null, 1).replace('  "kernel"', '  "id": 123456789012345678,\n  "kernel"'),
  );
  // There are two cells, so 2 is just past the end. The string `'0'` is refused too, though
  // JavaScript would accept it as an index.
  for (const index of [2, -1, '0']) {
    await expect(run('NotebookEdit', { path: 'n.ipynb', cell_index: index, source: '' })).rejects.toThrow(
      `Cell index out of range: ${index}`,
    );
  }
  // This stretches the file to 1 GiB without writing that much, so the test stays quick.
  truncateSync(join(root, 'n.ipynb'), 2 ** 30);
  await expect(run('NotebookRead', { path: 'n.ipynb' })).rejects.toThrow('The notebook is too large');
});

test('WebFetch returns readable text, follows redirects on one site, and an endless body or a cancel ends it', async () => {
  // The port is known only once the server listens, so it is looked up at each use.
  const port = () => (web.address() as AddressInfo).port;
  // `/silent` has no branch here, so its request is never answered. The test of cancelling relies
  // on that.
  const web = createServer((request, response) => {
    if (request.url === '/moved') response.writeHead(302, { location: '/page' }).end();
    else if (request.url === '/elsewhere')
      response.writeHead(302, { location: `http://localhost:${port()}/data` }).end();
    else if (request.url === '/page')
      response.writeHead(404, { 'content-type': 'text/html' }).end('<p>未找到 &amp; 没了</p>');
    else if (request.url === '/gbk')
      response
        .writeHead(200, { 'content-type': 'text/html' })
        .end(Buffer.from('3c6d65746120636861727365743d67626b3ed6d0cec4', 'hex'));
    else if (request.url === '/data')
      response.writeHead(200, { 'content-type': 'application/json' }).end('{"a":"<b>"}');
    else if (request.url === '/endless') {
      const block = Buffer.alloc(1 << 20, 'x');
      const more = () => {
        // `write` returns false when the buffer is full, and sending goes on at `drain`. It ends
        // when the client drops the connection, so the tool has to do that itself.
        while (!response.destroyed && response.write(block));
        if (!response.destroyed) response.once('drain', more);
      };
      more();
    }
  });
  await new Promise<void>((resolve) => web.listen(0, '127.0.0.1', resolve));
  const base = `http://127.0.0.1:${port()}`;
  try {
    const led = await run('WebFetch', { url: `${base}/elsewhere` });
    expect(led.text).toContain(`http://localhost:${port()}/data`);
    expect(led.text).not.toContain('<b>'); // what it says there
    // An error page is still a result: its text comes back together with the status 404.
    expect(await run('WebFetch', { url: `${base}/moved` })).toMatchObject({
      text: '未找到 & 没了',
      details: { status: 404 },
    });
    expect((await run('WebFetch', { url: `${base}/page`, raw: true })).text).toBe('<p>未找到 &amp; 没了</p>');
    expect((await run('WebFetch', { url: `${base}/data` })).text).toBe('{"a":"<b>"}');
    expect((await run('WebFetch', { url: `${base}/gbk` })).text).toBe('中文');
    expect((await run('WebFetch', { url: `${base}/endless` })).text).toBe(`${'x'.repeat(20_000)}\n... [truncated]`);
    await expect(run('WebFetch', { url: `${base}/silent` }, AbortSignal.timeout(100))).rejects.toThrow();
    await expect(run('WebFetch', { url: 'http://nowhere.invalid' })).rejects.toThrow(/nowhere\.invalid/);
  } finally {
    // The request to `/silent` may still hold a connection open, and `close` alone would wait for
    // it to end.
    web.closeAllConnections();
    web.close();
  }
});

test('only what a reader sees is left of a page', () => {
  // The title goes with the head, and the script goes although it contains a closing tag in
  // quotes. The `>` in the attribute doesn't end the heading's tag, the unclosed cells are still
  // parted by a space, and `3 < 4` stays because no tag name follows the `<`. The last script is
  // never closed and swallows the rest.
  const page = `<!doctype html><head><title>T</title></head><script>if (a < b) "</p>"</script><style>p{}</style>
    <h1 title="a > b">标题</h1><p>一 &lt; 二&#x4e09;</p><!-- no --><table><tr><td>a<td>b</table>3 < 4<script>cut`;
  expect(stripHtml(page)).toBe('标题\n\n一 < 二三\n\na b\n3 < 4');
  // The CDATA marks are removed first, so the `<b>` within them is treated as markup like any
  // other.
  expect(stripHtml('<rss><title><![CDATA[新闻 <b>一</b>]]></title>')).toBe('新闻 一');
  // Without `</head>` the head reaches to `<body`. The next page has neither, so reading goes on
  // right behind the opening tag and the paragraph survives.
  expect(stripHtml('<head><title>标题</title><body class=a>正文')).toBe('正文');
  expect(stripHtml('<head><meta charset=utf-8><p>正文')).toBe('正文');
});

describe('workbooks', () => {
  test('a written workbook keeps types, opens in another program and previews as it was', async () => {
    // The second row is shorter than the header, and the last column has no name. The preview
    // fills missing and null cells with empty text and names that column by its position.
    const sheets = [
      {
        name: '销售',
        columns: ['月份', '金额', '达标', ''],
        rows: [
          ['1月', 120.5, true, null],
          ['2月', -3],
        ],
      },
      { name: '空', rows: [] },
    ];
    const written = await run('write_local_excel', { path: 'out/报表.xlsx', sheets });
    expect(written.text).toMatch(/^已生成 Excel: .*报表\.xlsx，包含 2 个 Sheet，文件大小 \d+\.\d KB。$/);
    expect(written.details.sheets).toEqual([
      { name: '销售', row_count: 2 },
      { name: '空', row_count: 0 },
    ]);
    // Python reads the sheet's XML itself, independently of the preview. The amount must stand in
    // cell B2 as the number 120.5.
    const script = `import sys,zipfile,re;z=zipfile.ZipFile(sys.argv[1]);print(re.findall('<c r="B2"[^>]*><v>([^<]*)',z.read('xl/worksheets/sheet1.xml').decode()))`;
    expect(
      execFileSync('python3', ['-c', script, written.details.path as string])
        .toString()
        .trim(),
    ).toBe("['120.5']");

    const preview = await run('preview_excel_file', { path: 'out/报表.xlsx' });
    expect(preview.text).toContain(
      '共 2 个 Sheet, 2 行数据\n  [销售]: 4 列 (月份, 金额, 达标, 第 4 列)，共 2 行，预览前 2 行',
    );
    expect(preview.details.sheets).toEqual([
      {
        name: '销售',
        columns: ['月份', '金额', '达标', '第 4 列'],
        total_row_count: 2,
        preview_rows: [
          { 月份: '1月', 金额: 120.5, 达标: true, '第 4 列': '' },
          { 月份: '2月', 金额: -3, 达标: '', '第 4 列': '' },
        ],
      },
      { name: '空', columns: [], total_row_count: 0, preview_rows: [] },
    ]);
    // `销` is the beginning of an existing name, but a part of a name isn't enough.
    await expect(run('preview_excel_file', { path: 'out/报表.xlsx', sheet: '销' })).rejects.toThrow(
      '找不到 Sheet: 销（可用: 销售, 空）',
    );
    await expect(
      run('write_local_excel', { path: 'a.xlsx', sheets: [{ name: 'a', rows: [{ 月份: 1 }] }] }),
    ).rejects.toThrow('rows 的每一行必须是数组');
  });

  test('no text of a cell makes a workbook that other programs call damaged', async () => {
    const write = (text: string) =>
      run('write_local_excel', { path: 'a.xlsx', sheets: [{ name: 'a', rows: [[text]] }] });
    // XML 1.0 allows none of these three control and special characters, not even escaped. The
    // long tail keeps the text close to the limit of 32,767 but below it.
    const { details } = await write(`<&\u0001\uFFFE\uFFFF>${'长'.repeat(32_000)}`);
    // A strict parser reads every XML part, and an error in one makes Python exit with a failure
    // that `execFileSync` throws.
    const script = `import sys,zipfile,xml.dom.minidom as x;z=zipfile.ZipFile(sys.argv[1]);[x.parseString(z.read(n)) for n in z.namelist() if n.endswith('.xml')]`;
    execFileSync('python3', ['-c', script, details.path as string]);
    await expect(write('长'.repeat(32_768))).rejects.toThrow('单元格文本不能超过 32767 个字符');
  });

  // Numbers become numbers, except where that would lose something: `00123` stays text with its
  // zeros, and `NaN` stays a word. The keys of the expected row are also the expected columns, so
  // a repeated name gets a number and an empty one its position.
  test.each([
    ['UTF-8, with empty rows first', '\n,,\n编号,金额\n00123,12.5\n', { 编号: '00123', 金额: 12.5 }],
    // The first byte of "姓名" is also that of an old workbook.
    ['GBK', Buffer.from('d0d5c3fb2cc4ea0ad5c5c8fd2c330a', 'hex'), { 姓名: '张三', 年: 3 }],
    ['UTF-16', Buffer.from('\ufeff姓名\t年\r\n张三\t3', 'utf16le'), { 姓名: '张三', 年: 3 }],
    ['a measurement that failed', 'value,unit\nNaN,3\n', { value: 'NaN', unit: 3 }],
    ['two columns of one name', '金额,金额,\n1,2,3\n', { 金额: 1, '金额 (2)': 2, '第 3 列': 3 }],
    ['a list of tables', 'TABLE_NAME,ROWS\nsales,3\n', { TABLE_NAME: 'sales', ROWS: 3 }],
  ])('a text table previews: %s', async (_case, content, row) => {
    put('a.csv', content);
    expect((await run('preview_excel_file', { path: 'a.csv' })).details.sheets).toMatchObject([
      { columns: Object.keys(row), preview_rows: [row] },
    ]);
  });

  test.each(['xlsx', 'xlml', 'biff8'] as const)('cells of a %s file preview as they read', async (bookType) => {
    const { utils, write } = await import('xlsx');
    // Each entry has the stored number, its format and what the preview shows. A day is 1, so
    // 0.375 is 09:00 and 1.25 is 30 hours; 45296 is 5 January 2024, and .5 adds noon. A negative
    // number is no date and stays as it is, like a percentage.
    const cells: [number, string, unknown][] = [
      [45296, 'yyyy-mm-dd', '2024-01-05'],
      [45296.5, 'm/d/yy h:mm', '2024-01-05 12:00:00'],
      [0.375, 'h:mm', '09:00:00'],
      [1.25, '[h]:mm', '30:00'],
      [-5, 'yyyy-mm-dd', -5],
      [0.25, '0%', 0.25],
    ];
    const sheet = utils.aoa_to_sheet([['值'], ...cells.map(([value]) => [value])]);
    cells.forEach(([, format], index) => {
      // Row 1 holds the header, so the value with index 0 is in A2.
      sheet[`A${index + 2}`].z = format;
    });
    // The range claims 256 columns and 9 rows, but the preview must show one column and six rows.
    sheet['!ref'] = 'A1:IV9'; // as far as a sheet with formatted rows says that it reaches
    const book = utils.book_new();
    utils.book_append_sheet(book, sheet, '表');
    put('a.xls', write(book, { type: 'buffer', bookType }));
    expect((await run('preview_excel_file', { path: 'a.xls' })).details.sheets).toMatchObject([
      { name: '表', columns: ['值'], preview_rows: cells.map(([, , shown]) => ({ 值: shown })) },
    ]);
  });

  test('days of a workbook preview as its file has them, in every zone', async () => {
    put('a.xlsx', Buffer.from(datedWorkbook(DATED_CELLS)));
    // The zone changes for this call alone; `finally` restores it even if the preview fails, so
    // later tests aren't affected.
    vi.stubEnv('TZ', 'Asia/Shanghai');
    const { details } = await run('preview_excel_file', { path: 'a.xlsx' }).finally(() => vi.unstubAllEnvs());
    expect(details.sheets).toMatchObject([{ preview_rows: shownDates().map((shown) => ({ 日期: shown })) }]);
  });

  test('a workbook that would unpack to more than the memory is refused', async () => {
    // The entry really holds 9 bytes, and just its declared size is raised to 2 GiB. The refusal
    // must therefore rest on the declared size, before anything is unpacked.
    const book = Buffer.from(zipSync({ 'xl/workbook.xml': new Uint8Array(9) }, { level: 0 }));
    book.writeUInt32LE(2 ** 31, book.lastIndexOf('PK\x01\x02') + 24); // the size that the list of contents tells
    put('bomb.xlsx', book);
    await expect(run('preview_excel_file', { path: 'bomb.xlsx' })).rejects.toThrow('The workbook is too large');
  });

  // Excel compares sheet names without regard to case, allows 31 characters and forbids some, such
  // as `/` and `:`. A repeated long name is shortened to 28 characters before `_1` is added, so
  // that it still fits.
  test.each([
    [
      ['Sheet', '', 'Sheet'],
      ['Sheet', 'Sheet_1', 'Sheet_1_2'],
    ],
    [
      ['Data', 'data'],
      ['Data', 'data_1'],
    ],
    [['a/b:c'], ['a_b_c']],
    [
      ['x'.repeat(40), 'x'.repeat(40)],
      ['x'.repeat(31), `${'x'.repeat(28)}_1`],
    ],
  ])('sheet names %j', (wanted, expected) => expect(sheetNames(wanted)).toEqual(expected));
});

test('platform data is saved digit by digit, and what the server says in its place reaches the agent', async () => {
  // Each call takes the next answer: a table, a message in place of one, an error inside a
  // successful response, and something that isn't JSON. For the last, `executeProxyTool` returns
  // undefined, and the tool has to turn that into an error.
  const answers = [
    '{"result":{"tables":[{"table_id":"1","records":[{"order":123456789012345678}]}]}}',
    '{"result":"表 1 正在更新"}',
    '{"result":{"error":"没有权限"}}',
    '<html>',
  ];
  const answering = async () => new Response(answers.shift());
  const bridge = new ServerBridge('http://localhost', 't', { deviceName: 'd', fetch: answering, log: console });
  const load = () =>
    buildToolMap(context, bridge, [])
      .get('fetch_table_data')!
      .execute('', { table_ids: ['1'] });
  const loaded = await load();
  expect(loaded.content[0].text).toContain('数据形状: 1行 x 0列\n前3行预览:\norder\n123456789012345678\n');
  // The order number is beyond 2^53, so ordinary JSON parsing would change its last digits.
  expect(readFileSync(join(root, 'table_1.json'), 'utf8')).toBe('[{"order":123456789012345678}]');
  expect((await load()).content[0].text).toBe('表 1 正在更新');
  await expect(load()).rejects.toThrow('没有权限');
  await expect(load()).rejects.toThrow('服务器没有返回可读的数据');
});

describe('run_script', () => {
  test('files that the script wrote are artifacts, older ones are not; a printed table comes back as data', async () => {
    put('old.csv', 'a');
    // The file is dated one second into 1970, so it can't pass for one that the script has just
    // written.
    utimesSync(join(root, 'old.csv'), 1, 1);
    const { text, details } = await run('run_script', {
      script:
        'import json\nopen("图.png","wb").write(b"x")\nprint("  a")\nprint(json.dumps([{"n": i} for i in range(60)]))',
    });
    // Of the 60 rows the model sees 0 to 49 and a note, while the artifact holds them all. The
    // spaces before `a` survive, so the output isn't trimmed at its start.
    expect(text).toMatch(/^ {2}a\n\[\{"n":0\}.*\{"n":49\}\]\n\[仅展示前 50 行，完整数据已登记为 tabular_data 产物\]$/);
    const artifacts = details.artifacts as { filename: string; path: string; mime_type: string }[];
    expect(artifacts.map(({ filename, mime_type }) => [filename.replace(/\d+/, 'N'), mime_type])).toEqual([
      ['tabular_data_N.json', 'application/json'],
      ['图.png', 'image/png'],
    ]);
    expect(JSON.parse(readFileSync(artifacts[0]!.path, 'utf8'))).toHaveLength(60);
  });

  test('the script of an automation run writes into the folder of the run, and learns where the files of its task are', async () => {
    put('sales.csv', 'a');
    // Were the task's folder searched for modules, `import json` would load this file and end the
    // script.
    put('json.py', 'raise SystemExit("not the library")');
    // `run` reads `context` at each call, so the replacement takes effect from here on.
    context = { ...context, write_root: join(root, 'task_runs/1'), mode: 'automation' };
    mkdirSync(context.write_root, { recursive: true });
    const copy = (path: string) =>
      run('run_script', { script: `import json\nopen("copy.csv", "w").write(open("${path}").read())` });
    // The script starts in the folder of its run, where `sales.csv` doesn't exist. The error tells
    // the way from there, `../..`, which the next call uses.
    await expect(copy('sales.csv')).rejects.toThrow('任务的文件位于 ../..');
    expect((await copy('../../sales.csv')).details.artifacts).toMatchObject([
      { path: join(context.write_root, 'copy.csv') },
    ]);
  });

  test('a script longer than an argument may be runs the same', async () => {
    // Linux allows about 128 KiB for a single argument, and the comment at the end makes the
    // script longer than that. It must still run as `__main__`, so that the usual guard at the end
    // of scripts works.
    const script = `import sys\nprint(sys.argv[1], __name__)\n#${'x'.repeat(200_000)}`;
    expect((await run('run_script', { script })).text).toBe('- __main__');
  });

  // Imports are found after a semicolon and across a continued line too, so looking at the
  // beginnings of lines wouldn't do. The last row raises the error itself, so its result doesn't
  // depend on whether pandas is installed.
  test.each([
    ['import json, os', '禁止导入模块 os'],
    ['x = 1; from subprocess import run', '禁止导入模块 subprocess'],
    ['import json, \\\n  socket', '禁止导入模块 socket'],
    ['eval("1")', '禁止使用 eval()'],
    ['import unheard_of', '不支持: unheard_of'],
    ['import sys; sys.exit(3)', '[PythonRuntime] python.exe exit=3'],
    [`raise ModuleNotFoundError("No module named 'pandas'")`, '这台设备的 Python 没有安装 pandas'],
  ])('%j is refused or fails', async (script, message) => {
    await expect(run('run_script', { script })).rejects.toThrow(message);
  });

  test('an endless script ends at its limit, and debugger settings do not reach it', async () => {
    await expect(run('run_script', { script: 'while True: pass', timeout: 1 })).rejects.toThrow('within 1 s');
    // The variable is set in this process, from which a child would normally inherit it. The
    // script prints its own environment to show what arrived.
    process.env.debugpy_test = 'x';
    put('show.py', '');
    const { text } = await run('run_script', {
      script: 'import pathlib\nprint(pathlib.Path("/proc/self/environ").read_text())',
    });
    // Removed before the checks, so that a failed one doesn't leave the variable to later tests.
    delete process.env.debugpy_test;
    expect(text).not.toContain('debugpy');
    expect(text).toContain('MPLBACKEND=Agg');
  });
});

test('Read counts a growing log without holding it', async () => {
  put('log.txt', 'a\n'.repeat(10));
  appendFileSync(join(root, 'log.txt'), 'b');
  expect((await run('Read', { path: 'log.txt', offset: 11 })).text).toBe('b');
});
