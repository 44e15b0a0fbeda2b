/*
 * Edits the links of the selected cells in a dialog and stores them on OK. The list on screen is a
 * working copy: each change makes a new array and redraws it through `put`, while `known` keeps
 * what the cell had. For each kind of link one function asks for the details, both for adding and
 * for editing. Nothing reaches the report before OK, and then only if the two lists differ.
 */
import { isEqual } from 'lodash';
import type { PenetrationConfig } from '../../../../contracts/dashboard';
import type { CellLink } from '../../../../contracts/sheet';
import { webAddress } from '../../../../platform/openAddress';
import { h } from '../../../../widgets/base/h';
import { DELETE_OUTLINED_SVG, EDIT_OUTLINED_SVG, icon, PLUS_OUTLINED_SVG } from '../../../../widgets/base/icons';
import { displayText } from '../../../../widgets/base/texts';
import { LmButton } from '../../../../widgets/button/LmButton';
import { saveCellLinks } from '../../../grid/designer/links';
import { getBindingKey } from '../../../grid/legacy/cellLinks';
import type { DesignHost, NamedField, Row } from '../../contracts';
import { openDialog } from '../../openDialog';
import { openSettings } from '../../settings';
import { parameterRows } from './linkParameters';

/**
 * Only these two types are told apart by number; `kindOf` takes a link with any other type for a
 * target on the platform.
 */
const ADDRESS = 2;
const SHEET = 3;
/** What viewers listen for. */
const DRILL_EVENT = 'penetrate';
/** A report or form of the platform, which the server then knows as linked. */
const ON_PLATFORM = 1;

/**
 * Links to an address and to a sheet both keep their destination in `url`.
 */
type PlainLink = Extract<CellLink, { url: string }>;
/**
 * Called with a link to edit it and without one to add it. An empty answer means that the list
 * stays as it is.
 */
type Ask = (host: DesignHost, link?: CellLink) => Promise<CellLink | null | undefined>;

/**
 * Lies underneath in the spreads below: the type goes over it and a stored link over both, so old
 * links lacking a field get its default. The `params` array is shared by all new links and must
 * not be changed in place.
 */
const NEW_LINK = { url: '', openType: 1, params: [], linkName: '' };
const WINDOWS = [
  { name: '新窗口', value: 1 },
  { name: '当前窗口', value: 2 },
];

/** The fields of the sheet's bound cells, each once. */
export function boundFields(host: DesignHost): NamedField[] {
  // Keyed by the binding, so two cells bound to the same field give one entry, in the place where
  // it was first met.
  const fields = new Map<string, NamedField>();
  const { rows } = host.spreadSheet.sheet.data;
  rows.each((ri) => {
    rows.eachCells(ri, (_, { binding }) => {
      const value = getBindingKey({ binding });
      if (binding?.field) fields.set(value, { name: host.fieldLabel(binding.source ?? '', binding.field), value });
    });
  });
  return [...fields.values()];
}

const askAddress: Ask = async (host, link) => {
  const rows: Row<PlainLink>[] = [
    { key: 'linkName', label: '名称', control: { kind: 'text' } },
    { key: 'url', label: '网址', control: { kind: 'text', placeholder: 'https://' } },
    { key: 'openType', label: '打开方式', control: { kind: 'radio', options: () => WINDOWS } },
    { key: 'params', label: '参数', control: { kind: 'own', create: parameterRows(boundFields(host)) } },
  ];
  // Blanks alone do not count as an address, and the answer is trimmed before it is stored.
  const refuse = ({ url }: PlainLink) => (url.trim() ? undefined : '请输入网址');
  const value = { ...NEW_LINK, type: ADDRESS, ...link } as PlainLink;
  const answer = await openSettings({ title: '跳转到网址', width: 680, rows, refuse }, value);
  return answer && { ...answer.value, url: webAddress(answer.value.url.trim()) };
};

const askSheet: Ask = async ({ spreadSheet }, link) => {
  // A link to a sheet stores the sheet's name in `url`, not its position.
  const sheets = () => spreadSheet.datas.map(({ name }) => ({ name, value: name }));
  const rows: Row<PlainLink>[] = [
    { key: 'linkName', label: '页面名称', control: { kind: 'text' } },
    { key: 'url', label: '选择页签', control: { kind: 'select', options: sheets } },
  ];
  const refuse = ({ url }: PlainLink) => (url ? undefined : '请选择页签');
  const value = { ...NEW_LINK, type: SHEET, ...link } as PlainLink;
  return (await openSettings({ title: '跳转到页签', width: 600, rows, refuse }, value))?.value;
};

/**
 * The application picks the target through the host's options. The two fixed fields are spread
 * last, so they win over anything the answer brings along.
 */
const askTarget: Ask = async (host, link) => {
  const target = await host.options.askTarget(link as PenetrationConfig | undefined, boundFields(host));
  return target ? { ...target, linkType: ON_PLATFORM, event: DRILL_EVENT } : undefined;
};

const KINDS: readonly { name: string; ask: Ask }[] = [
  { name: '网址', ask: askAddress },
  { name: '页签', ask: askSheet },
  { name: '报表穿透', ask: askTarget },
];
/**
 * The indexes follow the order of `KINDS`, so reordering that table means changing them here.
 */
const kindOf = ({ type }: CellLink) => KINDS[type === ADDRESS ? 0 : type === SHEET ? 1 : 2]!;
/**
 * An empty `linkName` falls through to the address or sheet name, and a link without a `url` shows
 * its report name.
 */
const nameOf = (link: CellLink) => link.linkName || ('url' in link ? link.url : (link as PenetrationConfig).reportName);

/** Asks where a click on the selected cells leads. */
export function openLinks(host: DesignHost): void {
  const selected = host.selected();
  if (!selected) return;
  const { cell, title } = selected;
  const known = cell?.links ?? [];
  let links: readonly CellLink[] = known;
  const el = h('div', 'lm-report-links').el;
  const list = h('ul').el;
  const note = h('p').innerText(displayText('还没有链接')).el;
  const button = (text: string, svg: typeof EDIT_OUTLINED_SVG, press: () => void) =>
    h('button')
      .attr({ type: 'button', title: displayText(text) })
      .child(icon(svg))
      .on('click', press);
  // Redraws the whole list, so the positions used by the delete buttons always match the current
  // array. Either the list or the note is visible, never both.
  const put = (next: readonly CellLink[]) => {
    links = next;
    note.hidden = next.length > 0;
    list.hidden = next.length === 0;
    list.replaceChildren(
      ...next.map((link, place) => {
        const { name, ask } = kindOf(link);
        const edit = async () => {
          const edited = await ask(host, link);
          // The answer comes later, so the link is looked up by identity in the current `links`
          // and not in the array that was drawn. If it is gone by then, nothing is replaced.
          if (edited) put(links.map((other) => (other === link ? edited : other)));
        };
        const text = h('span').children(h('small').innerText(displayText(name)), h('b').innerText(nameOf(link) ?? ''));
        // Removal goes by position, so that of two identical links only the chosen one disappears.
        const remove = () => put(links.filter((_, other) => other !== place));
        return h('li').children(
          text,
          button('编辑', EDIT_OUTLINED_SVG, () => void edit()),
          button('删除', DELETE_OUTLINED_SVG, remove),
        ).el;
      }),
    );
  };
  const bar = h('div').el;
  const adding = KINDS.map(
    ({ name, ask }) =>
      new LmButton(bar, {
        type: 'dashed',
        icon: icon(PLUS_OUTLINED_SVG),
        children: displayText(name),
        onClick: async () => {
          const link = await ask(host);
          // `links` is read after the wait, so the new link is added to the list as it is now.
          if (link) put([...links, link]);
        },
      }),
  );
  el.append(bar, list, note);
  put(known);
  openDialog({
    title: `超级链接【${title}】`,
    content: el,
    onOk: () => {
      // A deep comparison, so an edit that was confirmed without a change does not touch the
      // report or mark it as changed. The list replaces the links of all selected cells, also
      // those that had others.
      if (!isEqual(links, known)) host.edit(() => saveCellLinks(host.spreadSheet, links));
    },
    closed: () => {
      // The add buttons are widgets and have to be destroyed; the buttons in the list are plain
      // elements.
      for (const each of adding) each.destroy();
    },
  });
}
