import { deepCopy, type PlainRecord } from '../../kernel/records';
import { _buildNested } from '../records/schema/collect';
import { echoConfig } from '../records/schema/echo';
import type { Form, PanelContext, SchemaItem } from './contracts';
import { layOut } from './layOut';
import { openDialog } from './openDialog';
import { messageDox, t } from './toolkit';

/** A form with the values of a record. What the record lacks keeps its default. */
export const fillItems = (items: readonly SchemaItem[], record: object): SchemaItem[] =>
  echoConfig([{ key: 'record', children: deepCopy([...items]) }], { record })[0]!.children as SchemaItem[];

interface Dialog {
  title: string;
  width?: number;
  /** Hears of the first values and of each change, so that the preview can follow. */
  changed?(values: PlainRecord, form: Form): void;
  /** Says why the values can't be taken. */
  refuse?(values: PlainRecord): string | undefined;
}

/** Asks for the values of some settings in a dialog, by their keys. It works on a copy; null means cancelled. */
export function editItems(
  { title, width, changed, refuse }: Dialog,
  items: SchemaItem[],
  context: PanelContext,
): Promise<PlainRecord | null> {
  const copy = deepCopy(items);
  const tell = () => changed?.(_buildNested(copy), form);
  const form = layOut(copy, context, tell);
  tell();
  return openDialog({
    title,
    width,
    content: form.el,
    isBeside: changed !== undefined,
    read() {
      const values = _buildNested(copy);
      const reason = refuse?.(values);
      if (reason === undefined) return values;
      new messageDox({ content_title: t('tishi'), content: reason, fn: () => {} }).show();
    },
    end: () => form.destroy(),
  });
}
