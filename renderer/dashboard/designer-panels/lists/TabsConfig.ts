/*
 * Two lists of tab pages over ListControl, which differ in the shape of their records. Both ask
 * for the editable fields in a dialog and add the identifying key themselves, outside the dialog.
 * Widgets refer to that key, so an edit has to carry it over unchanged.
 */
import type { PanelContext, SchemaItem } from '../contracts';
import { editItems } from '../editItems';
import { t } from '../toolkit';
import { ListControl } from './ListControl';

/** A page of tabs. Widgets name the page that they lie on by its `type`, which never changes. */
interface TabPageEntry {
  title: string;
  icon: { type?: number; name: string; color: string };
  type: string;
}

async function edit(page: Omit<TabPageEntry, 'type'>, context: PanelContext) {
  const items: SchemaItem[] = [
    { title: t('yeqianmingcheng'), key: 'title', widget: 'input', default: page.title },
    { title: t('anniutubiao'), key: 'icon', widget: 'customIcon', default: page.icon },
  ];
  return editItems({ title: t('tianjiabianjiyeqian'), width: 420 }, items, context);
}

/** The pages of older tabs. */
export class TabsConfig extends ListControl<TabPageEntry> {
  constructor(item: SchemaItem, context: PanelContext) {
    super(item, () => ({
      nameOf: ({ title }) => title,
      addLabel: t('tianjiayeqian'),
      async create() {
        // Serves as the defaults of the dialog and as the base of the new record.
        const page = { title: t('biaoqianye'), icon: { name: '', color: '' } };
        const edited = await edit(page, context);
        // The key is made after the dialog is confirmed and spread last, so nothing from the form
        // can replace it.
        return edited && { ...page, ...edited, type: `bqy_${crypto.randomUUID()}` };
      },
      async edit(page) {
        const edited = await edit(page, context);
        // The dialog has no row for `type`, so the one of the old page survives the spread.
        return edited && { ...page, ...edited };
      },
      question: t('shifoushanchugaiyeqian'),
    }));
  }
}

/** A tab of a tab container. Widgets name the tab that they lie in by its id. */
interface TabEntry {
  id: string;
  title: string;
  order: number;
}

async function editTitle({ title }: Pick<TabEntry, 'title'>, context: PanelContext) {
  const items: SchemaItem[] = [{ title: t('yeqianmingcheng'), key: 'title', widget: 'input', default: title }];
  return editItems({ title: t('tianjiabianjiyeqian'), width: 420 }, items, context);
}

/** The tabs of a tab container. */
export class TabItems extends ListControl<TabEntry> {
  constructor(item: SchemaItem, context: PanelContext) {
    super(item, (tabs) => ({
      nameOf: ({ title }) => title,
      addLabel: t('tianjiayeqian'),
      async create() {
        const edited = await editTitle({ title: t('biaoqianye') }, context);
        // The tabs are counted when the dialog has closed, before the new one joins them: with two
        // tabs there, the third gets order 2.
        return edited && { title: '', ...edited, id: `tab-${crypto.randomUUID()}`, order: tabs().length };
      },
      async edit(tab) {
        const edited = await editTitle(tab, context);
        // Title apart, the tab stays as it was, including its id and order.
        return edited && { ...tab, ...edited };
      },
      question: t('shifoushanchugaiyeqian'),
    }));
  }
}
