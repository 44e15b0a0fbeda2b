/*
 * Turns a saved setting, given as a record or as JSON text, into a document whose components have
 * the defaults and lists that readers of it rely on. Without a text in `body_html` there is no
 * document and the result is undefined. Entries that are not records are dropped instead of
 * failing the whole.
 */
import type { Json } from '../../contracts/widget';
import { isRecord, recordOf } from '../../kernel/records';
import type { HtmlBiComponent, HtmlBiInteraction, HtmlBiReportDocument } from './types';

const listIn = (value: unknown) => (Array.isArray(value) ? value : []);

/** A saved document with all its members. Some servers give settings as text, and agents leave out what is empty. */
export function readDocument(setting: unknown): HtmlBiReportDocument | undefined {
  const record = recordOf(typeof setting === 'string' ? parsed(setting) : setting);
  const page = recordOf(record.page);
  if (typeof page.body_html !== 'string') return undefined;
  const components = recordsOf(record.components).map(([id, component]) => [id, readComponent(component)] as const);
  // Without a trigger record an interaction is dropped whole; otherwise only those of its targets
  // that are not records are.
  const interactions = recordsOf(record.interactions).flatMap(([id, one]) =>
    isRecord(one.trigger) ? [[id, { ...one, targets: listIn(one.targets).filter(isRecord) }] as const] : [],
  );
  // Other members of the setting are kept as they came; the three below replace their raw forms.
  return {
    ...record,
    page: page as HtmlBiReportDocument['page'],
    components: Object.fromEntries(components),
    interactions: Object.fromEntries(interactions) as unknown as Record<string, HtmlBiInteraction>,
  };
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // Broken text ends like a setting without a page: as no document.
    return undefined;
  }
}

/** By their ids: "constructor" is one like any other. */
const recordsOf = (record: unknown) =>
  Object.entries(recordOf(record)).filter((entry): entry is [string, Json] => isRecord(entry[1]));

function readComponent(component: Json): HtmlBiComponent {
  const { kind = 'chart', view, query } = component;
  const given = recordOf(query);
  // Spread last in `query`, so a `sort` that is null or a text becomes an empty list. The defaults
  // of `view` and `source` come first, so given values replace them.
  const lists = ['dimensions', 'measures', 'filters', 'sort', 'runtime_filter_fields'];
  return {
    ...component,
    kind,
    view: { renderer: 'lmchart', type: '', ...recordOf(view) },
    query: { source: '', ...given, ...Object.fromEntries(lists.map((name) => [name, listIn(given[name])])) },
  } as unknown as HtmlBiComponent;
}
