/** Ready-made spreadsheet reports, with rows of their own, from which colleagues begin. */
import type { Id } from '../contracts/widget';
import { http, pathOf, service, YBI_BASE } from '../shell/core/service';

const TEMPLATES = `${YBI_BASE}/spreadsheet-templates`;

export interface TemplateEntry {
  id: Id;
  name?: string;
  /** The folder in which it stands. */
  type?: string;
  thumbnail?: string;
}

/** What a template holds: a report, and its datasets with some rows each. */
export interface SpreadsheetTemplate {
  name: string;
  thumbnail: string;
  config: unknown;
  data: unknown[];
}

export const getTemplateFolders = () => http.get<string[]>(`${TEMPLATES}/folders/`);

/** The caller says what went wrong. Empty values leave nothing out. */
export const getTemplates = (wanted: { type: string; category: string; name: string }) =>
  service.get<TemplateEntry[]>(`${TEMPLATES}/`, { params: wanted, skipErrorMessage: true });

export const getTemplate = (id: Id) =>
  service.get<SpreadsheetTemplate>(TEMPLATES + pathOf`/${id}/`, { skipErrorMessage: true });

/** Keeps a template for all colleagues, and answers with it as it is kept. The caller says what went wrong. */
export async function saveSpreadsheetTemplate(
  template: SpreadsheetTemplate,
  picture: File | undefined,
  folder: string,
): Promise<SpreadsheetTemplate> {
  const form = new FormData();
  form.set('template', JSON.stringify(template));
  if (picture) form.set('image', picture);
  form.set('folder', folder);
  const kept = await service.post<SpreadsheetTemplate | TemplateEntry>(`${TEMPLATES}/export/`, form, {
    skipErrorMessage: true,
    listedAt: `${TEMPLATES}/?name=`,
  });
  return 'id' in kept ? getTemplate(kept.id) : { ...template, ...kept };
}
