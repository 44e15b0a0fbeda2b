/*
 * Serves a library of spreadsheet templates: it lists folders and templates, hands out one in
 * full, takes new ones and delivers their thumbnails. The routes share one array in memory, which
 * is filled when it is first asked for and grows with each export. Lists and lookups see the
 * templates of organisation 0 and those of the reader's own.
 */
import { type SampleTemplate, spreadsheetTemplates } from '../data/spreadsheetTemplates';
import { RefusedRequest, reply } from '../http';
import type { SampleServer } from '../server';

interface StoredTemplate extends SampleTemplate {
  id: number;
  /** 0: every organisation has it. */
  organisation: number;
  type: string;
  updated: string;
}

/** Spreadsheet reports that colleagues have made into templates. */
export function spreadsheetTemplateRoutes(server: SampleServer): void {
  const base = '/api/yqt/spreadsheet-templates';
  let made: StoredTemplate[] | undefined;
  /** Made with the first request: their rows are read then. */
  const templates = () => {
    // The array is made once and kept, so later pushes stay in it. Ids count from 1 by place; any
    // other seed starts with an empty array.
    made ??= (server.seed === 'demo' ? spreadsheetTemplates(server.now) : []).map((template, place) => ({
      ...template,
      ...{ id: place + 1, organisation: 0, type: 'image/svg+xml', updated: server.now.toISOString() },
    }));
    return made;
  };
  const of = (organisation: number) =>
    templates().filter((template) => template.organisation === 0 || template.organisation === organisation);
  // Without a picture the address is empty, because the media route would answer 404.
  const thumbnailOf = ({ id, picture }: StoredTemplate) => (picture ? `/media/spreadsheet-templates/${id}/` : '');
  const stored = (template: StoredTemplate) => {
    const { name, config, data } = template;
    return { name, thumbnail: thumbnailOf(template), config, data };
  };

  // A Set keeps the order of insertion, so the two fixed folders come first, even when they hold
  // no template.
  server.get(`${base}/folders/`, ({ organisationId }) => [
    ...new Set(['销售', '财务', ...of(organisationId).map(({ folder }) => folder)]),
  ]);
  // An empty `type` or `name` filters nothing. `type` means the folder here and in the answer,
  // while a stored template's `type` is the media type of its picture.
  server.get(`${base}/`, ({ query: { type = '', name = '' }, organisationId }) =>
    of(organisationId)
      .filter((template) => (!type || template.folder === type) && template.name.includes(name))
      .map((template) => {
        const { id, folder, updated } = template;
        const more = { categories: [], description: '', usage: { use_count: 0, view_count: 0 }, update_time: updated };
        return { id, name: template.name, type: folder, thumbnail: thumbnailOf(template), ...more };
      }),
  );
  server.get(`${base}/:id/`, ({ params, organisationId }) => {
    const template = of(organisationId).find(({ id }) => String(id) === params.id);
    if (!template) throw new RefusedRequest(404, '模板不存在');
    return stored(template);
  });
  server.post(`${base}/export/`, ({ body, files, organisationId }) => {
    const { name = '', config, data = [] } = JSON.parse(String(body.template ?? '{}')) as Partial<SampleTemplate>;
    if (!name.trim() || !config) throw new RefusedRequest(400, '模板内容不完整');
    const [image] = files;
    // Counts across all organisations, since the media route finds a template by id alone. With 1
    // to 4 taken the next is 5; in an empty array it is 1.
    const id = Math.max(0, ...templates().map((template) => template.id)) + 1;
    const template: StoredTemplate = {
      ...{ id, name, config, data, organisation: organisationId, folder: String(body.folder || '未分类') },
      ...{ picture: image?.content.toString('base64'), type: image?.type ?? '', updated: server.now.toISOString() },
    };
    templates().push(template);
    return stored(template);
  });
  server.get(
    '/media/spreadsheet-templates/:id/',
    ({ params }) => {
      const template = templates().find(({ id }) => String(id) === params.id);
      if (!template?.picture) return reply(404);
      // Pictures made with the array are SVG text, exported ones were kept as base64, so each is
      // decoded the way it was stored.
      const encoding = template.organisation === 0 ? 'utf8' : 'base64';
      return reply(200, Buffer.from(template.picture, encoding), { 'content-type': template.type });
    },
    { open: true },
  );
}
