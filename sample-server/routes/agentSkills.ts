/*
 * Keeps skills as two joined parts: a record in the catalog's collection and, under the same id,
 * an in-memory folder of files. Creating from a form and installing from a zip both end in `make`,
 * which writes the two together. Routes that read or change one skill's files mostly pass through
 * `forSkill`, which turns other people's skills away, and then `folderOf`. Downloading writes the
 * record's fields as a head above the Markdown, and installing takes that head off and turns it
 * back into fields.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { type Catalog, type Item, isOthers, pageOf, path } from '../agent/Catalog';
import { promptTemplates, skillFiles, skills, tools } from '../data/agentCatalog';
import { notFound, reply, type SampleRequest, sendUpload, type UploadedFile } from '../http';

/**
 * Path inside the skill's folder, such as `references/a.md`, to the file's bytes; there are no
 * entries for directories.
 */
type Files = Map<string, Uint8Array>;

const MARKDOWN = 'SKILL.md';
/** What an archive's "SKILL.md" says of the skill above its text. */
const HEAD = [
  'name',
  'display_name',
  'description',
  'scope',
  'tool_policy',
  'capability_tools',
  'allowed_tools',
  'connector_requirements',
  'metadata',
  'icon',
];
const JSON_PARTS = ['metadata', 'connector_requirements', 'artifact_refs'];

/** Skills with their folders. */
export function skillRoutes(catalog: Catalog): void {
  const { server } = catalog;
  const folders = new Map<string, Files>();
  for (const { id, display_name, description } of server.seed === 'demo' ? skills : []) {
    // A skill's own SKILL.md in `skillFiles` replaces the generated one because it is spread
    // later; an id without files there spreads nothing.
    const files = Object.entries({ [MARKDOWN]: `# ${display_name}\n\n${description}\n`, ...skillFiles[id] });
    folders.set(id, new Map(files.map(([name, text]) => [name, strToU8(text)])));
  }
  // An empty folder is stored as well as returned, so that what a caller writes into it is kept.
  const folderOf = (id: string | undefined): Files => {
    const files = folders.get(id ?? '') ?? new Map();
    folders.set(id ?? '', files);
    return files;
  };
  /** Which skills users have switched on or off for themselves, by both ids. */
  const switched = new Map<string, boolean>();
  // `user_active` stays undefined until the user has switched the skill, and `usable` counts that
  // as on; only an explicit false hides it. The icon's address carries its version: version 2 ends
  // in `/2/`.
  const tell = (skill: Item, { account }: SampleRequest) => ({
    ...skill,
    user_active: switched.get(`${account.id} ${skill.id}`),
    org_active: skill.is_active !== false,
    icon_url: skill.icon ? `/media/skills/${skill.id}/${skill.icon_version ?? 0}/` : '',
  });
  const items = catalog.collection('skill-configs', skills, { tell });
  const usable = (request: SampleRequest) =>
    catalog
      .usable(request, 'skill-configs')
      .map((skill) => tell(skill, request))
      .filter((skill) => skill.org_active && skill.user_active !== false);

  server.get(path('skill-configs/available/'), usable);
  // Unlike `usable`, this keeps skills that are switched off, with their flags.
  server.get(path('skill-configs/workspace/'), (request) =>
    pageOf(
      catalog.usable(request, 'skill-configs').map((skill) => tell(skill, request)),
      request.query,
    ),
  );
  server.get(path('skill-configs/by-scope/:scope/'), (request) =>
    usable(request).filter((skill) => (skill as Item).scope === request.params.scope),
  );

  // Only skills that `isOthers` doesn't count as another's block a name.
  const isTaken = (name: unknown, { account }: SampleRequest) =>
    [...items.values()].some((skill) => skill.name === name && !isOthers(skill, account));
  const make = (request: SampleRequest, fields: Record<string, unknown>, files: Files) => {
    // `owner` comes after the fields, so no form or archive can set it, while `is_active` comes
    // before them and is only a default.
    const skill = catalog.add(items, 'skill', { is_active: true, ...fields, owner: request.account.id });
    folders.set(skill.id, files);
    return tell(skill, request);
  };
  server.post(path('skill-configs/create-with-files/'), (request) => {
    const { body, files } = request;
    const markdown = files.find((file) => file.field === 'skill_md');
    if (!markdown) return reply(400, { error: '缺少 SKILL.md' });
    if (isTaken(body.name, request)) return reply(409, { error: `技能标识“${body.name}”已存在` });
    const texts = Object.fromEntries(
      Object.entries(body).map(([name, value]) => [name, readText(name, String(value))]),
    );
    const references = files.filter(({ field }) => field === 'references');
    // The Markdown is kept twice, as text in the record and as bytes in the folder. Of two
    // references with the same file name the later one stays.
    return make(
      request,
      { ...texts, skill_md: markdown.content.toString() },
      new Map([
        [MARKDOWN, new Uint8Array(markdown.content)],
        ...references.map((file): [string, Uint8Array] => [`references/${file.name}`, new Uint8Array(file.content)]),
      ]),
    );
  });

  // Somebody else's skill gets the same answer as an unknown id, so the answer doesn't reveal that
  // it exists.
  const forSkill = (act: (skill: Item, request: SampleRequest) => unknown) => (request: SampleRequest) => {
    const skill = items.get(request.params.id ?? '');
    return skill && !isOthers(skill, request.account) ? act(skill, request) : notFound();
  };
  server.get(
    path('skill-configs/:id/download/'),
    forSkill((skill) => {
      // JSON keeps each value on one line, since a line break inside it is escaped; `readArchive`
      // reads the head line by line and relies on this.
      const head = HEAD.filter((name) => skill[name] !== undefined).map(
        (name) => `${name}: ${JSON.stringify(skill[name])}`,
      );
      // A copy, so that the head goes into the archive only. Written to the stored folder, it
      // would be stacked once more with each download.
      const files = new Map(folderOf(skill.id));
      const body = strFromU8(files.get(MARKDOWN) ?? new Uint8Array());
      files.set(MARKDOWN, strToU8(`---\n${head.join('\n')}\n---\n${body}`));
      return reply(200, Buffer.from(zipSync(Object.fromEntries(files))), { 'content-type': 'application/zip' });
    }),
  );
  server.post(path('skill-configs/install-from-zip/'), (request) => {
    const { body, files: uploads } = request;
    const [zip] = uploads;
    if (!zip) return reply(400, { error: '缺少压缩包' });
    const archive = readArchive(zip);
    if (!archive) return reply(400, { error: '压缩包无法读取' });
    const { fields, files } = archive;
    // An empty name falls through to the next source: the request, then the head, then the file's
    // name, where `weekly.ZIP` gives `weekly`.
    const name = String(body.name || fields.name || zip.name.replace(/\.zip$/i, ''));
    if (isTaken(name, request)) return reply(409, { error: `技能标识“${name}”已存在` });
    // `display_name` is only a default that the head may replace, whereas the name checked above
    // wins over the head's.
    return make(request, { display_name: name, ...fields, name, source_ns: body.source_ns }, files);
  });

  server.post(path('skill-configs/generation-context/'), ({ body }) => ({
    ...body,
    tool_candidates: tools.slice(0, 4).map(({ name }) => ({ name })),
    connector_requirements: [],
  }));
  server.post(
    path('skill-configs/:id/upload-asset/'),
    forSkill((skill, { body, files: [file] }) => {
      if (!file) return reply(400, { error: '没有收到文件' });
      const place = `${body.target_dir}/${file.name}`;
      folderOf(skill.id).set(place, new Uint8Array(file.content));
      // A new version changes `icon_url`, so a browser that has kept the old picture asks again.
      // The media route itself finds the file by the record's `icon`, not by this number.
      skill.icon_version = Number(skill.icon_version ?? 0) + 1;
      return { path: place };
    }),
  );
  // Switches the skill for this account alone; the record's `is_active` stays as it is.
  catalog.action('skill-configs', 'toggle', ({ id }, { account, body }) => {
    switched.set(`${account.id} ${id}`, Boolean(body.is_active));
    return {};
  });

  server.get(
    path('skill-configs/:id/files/'),
    forSkill(({ id }, { query }) => {
      const files = folderOf(id);
      // Sizes are in bytes, not characters.
      if (!query.path) return [...files].map(([name, content]) => ({ path: name, size: content.length }));
      const content = files.get(query.path);
      // An empty file is still an object and so is sent; only a missing path gives the not-found
      // answer.
      return content ? reply(200, Buffer.from(content), { 'content-type': 'text/plain; charset=utf-8' }) : notFound();
    }),
  );
  server.route(
    'PUT',
    path('skill-configs/:id/files/'),
    forSkill(({ id, is_system }, { body }) => {
      if (is_system) return reply(403, { detail: '系统技能不能修改' });
      folderOf(id).set(String(body.path), strToU8(String(body.content)));
      return {};
    }),
  );
  server.route(
    'DELETE',
    path('skill-configs/:id/files/'),
    forSkill(({ id }, { query }) => (folderOf(id).delete(query.path ?? '') ? reply(204) : notFound())),
  );
  server.get(
    '/media/skills/:id/:version/',
    ({ params }) => {
      const icon = String(items.get(params.id ?? '')?.icon ?? '');
      const content = folderOf(params.id).get(icon);
      // The ending decides the media type: `a.svg` becomes `image/svg+xml`, `a.jpg` becomes
      // `image/jpeg`, and `a.png` keeps its ending as `image/png`.
      const kind = icon.split('.').at(-1) ?? '';
      const type = { svg: 'svg+xml', jpg: 'jpeg' }[kind] ?? kind;
      return content ? sendUpload({ type: `image/${type}`, content: Buffer.from(content) }) : notFound();
    },
    { open: true },
  );

  server.get(path('skill-configs/:id/scenario-templates/'), ({ params }) =>
    promptTemplates
      .filter((template) => template.skill_id === params.id)
      .map(({ id, title, usage_instruction }) => ({ path: `${id}.md`, title, usage_instruction })),
  );
  // Expects the `path` that the list above gives, which is the template's id with `.md`.
  server.get(path('skill-configs/:id/scenario-templates/content/'), ({ query }) => {
    return promptTemplates.find((template) => `${template.id}.md` === query.path) ?? notFound();
  });
}

function readArchive({ content }: UploadedFile): { fields: Record<string, unknown>; files: Files } | undefined {
  let entries: ReturnType<typeof unzipSync>;
  try {
    entries = unzipSync(new Uint8Array(content));
  } catch {
    return undefined;
  }
  // Names ending in a slash are the archive's directories, not files.
  const packed = Object.entries(entries).filter(([name]) => !name.endsWith('/'));
  const files: Files = new Map(packed);
  const text = strFromU8(files.get(MARKDOWN) ?? new Uint8Array());
  // The head must start at the first character and ends at the first line of three dashes. Without
  // a match the defaults apply: no fields, and the whole text as body.
  const [, head = '', body = text] = /^---\n([\s\S]*?)\n---\n([\s\S]*)$/.exec(text) ?? [];
  files.set(MARKDOWN, strToU8(body));
  const fields = head.split('\n').flatMap((line): [string, unknown][] => {
    const [, name = '', value = ''] = /^(\w+): (.*)$/.exec(line) ?? [];
    // Names outside HEAD are dropped, so an archive can't bring in fields such as `is_active`.
    return HEAD.includes(name) ? [[name, readValue(value)]] : [];
  });
  return { fields: Object.fromEntries(fields), files };
}

/** The platform's own archives write JSON, people plain words. */
function readValue(value: string): unknown {
  try {
    // `"Weekly"` in quotes and plain `Weekly` both give the same text, but an unquoted `12` or
    // `true` becomes a number or a boolean.
    return JSON.parse(value);
  } catch {
    return value.trim();
  }
}

/**
 * Form values arrive as text and get their type from the field's name: `allowed_tools` with `a,,b`
 * becomes `['a', 'b']`, and an empty text becomes an empty list.
 */
function readText(name: string, text: string): unknown {
  if (JSON_PARTS.includes(name)) return JSON.parse(text);
  if (name === 'is_active') return text === 'true';
  return name.endsWith('_tools') ? text.split(',').filter(Boolean) : text;
}
