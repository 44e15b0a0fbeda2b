import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { CanvasChange } from '../../canvas/contracts';
import { layOut } from '../../designer-panels';
import type { PanelContext, SchemaItem } from '../../designer-panels/contracts';
import { Edits } from '../../records/schema/Edits';
import { Part } from './Part';
import { isSize, pageParts, storePage, valueIn } from './pageSettings';

/** After so long without another letter, a size counts. */
const CALM_MS = 600;

interface PageHost {
  readonly config: DashboardConfig;
  /** Changes with one `step` that follow each other are one step. */
  edit(change: CanvasChange, next: DashboardConfig, step?: string): void;
}

/** Settings of the page, which go into the record as they are changed. */
export function createPageForm(
  host: PageHost,
  context: PanelContext,
  read: (config: DashboardConfig) => SchemaBlock[],
  pick = (schema: SchemaItem[]) => schema,
): Part {
  const part = new Part(pageParts, () => {
    const schema = read(host.config) as SchemaItem[];
    const edits = new Edits(schema);
    let timer: ReturnType<typeof setTimeout> | undefined;
    let typed: { item: SchemaItem; path: string } | undefined;
    const store = (path: string) => {
      const next = storePage(host.config, edits);
      part.take(next);
      host.edit({ kind: 'canvasUpdate' }, next, `page ${path}`);
      // One screen is as high as the page until somebody says otherwise.
      for (const { pkey, key, default: value } of edits.follow(read(next))) form.set(`${pkey}.${key}`, value);
    };
    const form = layOut(pick(schema), context, (item, path) => {
      if (!isSize(item.key)) return store(path);
      clearTimeout(timer);
      typed = { item, path };
      if (Number(item.default) > 0) timer = setTimeout(settle, CALM_MS);
    });
    const settle = () => {
      clearTimeout(timer);
      const { item, path = '' } = typed ?? {};
      typed = undefined;
      if (!item) return;
      // A page without a width stays as wide as it was.
      if (Number(item.default) > 0) store(path);
      else form.set(path, valueIn(read(host.config), item.key));
    };
    form.el.addEventListener('focusout', settle);
    return {
      el: form.el,
      destroy() {
        clearTimeout(timer);
        form.destroy();
      },
    };
  });
  return part;
}
