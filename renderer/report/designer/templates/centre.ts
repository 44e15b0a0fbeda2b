/*
 * Shows the ready-made templates as cards in a dialog, to be searched by name and narrowed by
 * folder. A chip or the search field changes the state, `search` reads it and asks the server, and
 * `show` replaces the cards. Choosing a card hands the host and the entry to `openTemplate`, with
 * a function that closes this dialog. The search text is kept per host and so outlasts the dialog,
 * while the chosen folder does not.
 */
import './templates.css';
import './texts';
import { getTemplateFolders, getTemplates, type TemplateEntry } from '../../../services/spreadsheetTemplates';
import { h } from '../../../widgets/base/h';
import { icon, SEARCH_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmInput } from '../../../widgets/input/LmInput';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { DesignHost } from '../contracts';
import { openDialog } from '../openDialog';
import { ICONS } from '../toolbar/icons';
import { openTemplate } from './useTemplate';

const NAME = 'lm-report-templates';
const ALL = '';

/** What was searched for last, for as long as the designer is open. */
const searches = new WeakMap<DesignHost, string>();

/** Ready-made reports to begin with, by their folders and names. */
export function openTemplateCentre(host: DesignHost): void {
  const types = h('div', `${NAME}-types`).attr('role', 'radiogroup').el;
  const searchPlace = h('div', `${NAME}-search`).el;
  const cards = h('div', `${NAME}-cards`).innerText(displayText('加载中...')).el;
  const content = h('div', NAME).children(h('div', `${NAME}-bar`).children(types, searchPlace), cards).el;
  let type = ALL;
  let asked = 0;
  const widgets: { destroy(): void }[] = [];

  const release = () => {
    // `splice` empties the list while handing it over, so calling this again destroys nothing
    // twice.
    for (const widget of widgets.splice(0)) widget.destroy();
  };
  const show = (templates: readonly TemplateEntry[]) => {
    // The buttons of the old cards must be destroyed before their elements are replaced, as
    // nothing else refers to them.
    release();
    cards.replaceChildren(...templates.map(createCard));
    if (templates.length === 0) cards.textContent = displayText('没有找到模板');
  };
  const createCard = ({ id, name = '', thumbnail }: TemplateEntry): HTMLElement => {
    const picture = h('span', `${NAME}-picture`);
    // The usual picture serves both an entry without a thumbnail and one whose image fails to
    // load.
    const usual = () => picture.el.replaceChildren(icon(ICONS.table));
    if (thumbnail) {
      const image = h('img').attr({ src: host.options.serverAddress(thumbnail), alt: '', loading: 'lazy' });
      picture.child(image.on('error', usual));
    } else usual();
    const card = h('article').children(picture, h('h3').attr('title', name).innerText(name)).el;
    // `modal` is set further down. That is fine here, because it is read only after a click.
    const open = () => openTemplate(host, { id, name }, () => modal.close());
    widgets.push(new LmButton(card, { block: true, children: displayText('预览并使用'), onClick: open }));
    return card;
  };

  /** The last search counts, however late others answer. */
  const search = async (): Promise<readonly TemplateEntry[] | undefined> => {
    asked += 1;
    // The number of this search. If search 1 is answered after search 2 was sent, `own` is 1 and
    // `asked` is 2, and the answer is dropped.
    const own = asked;
    try {
      const templates = await getTemplates({ type, category: '', name: searches.get(host) ?? '' });
      // The dialog may have been closed in the meantime. Cards made now would have buttons that
      // nobody destroys.
      if (own !== asked || !content.isConnected) return undefined;
      show(templates);
      return templates;
    } catch (error) {
      console.error(error);
      if (own !== asked || !content.isConnected) return undefined;
      LmMessage.error(displayText('模板读取失败'));
      // Cards from an earlier search stay. The loading text is no element and doesn't count, so
      // after a failed first search it gives way to the message.
      if (cards.childElementCount === 0) cards.textContent = displayText('模板读取失败');
      return undefined;
    }
  };
  const showTypes = (names: readonly string[]) => {
    types.replaceChildren(
      ...[ALL, ...names].map((value) => {
        const chip = h('button').attr({ type: 'button', role: 'radio', 'aria-checked': String(value === type) });
        chip.innerText(value || displayText('全部')).on('click', () => {
          type = value;
          // `types` holds nothing but the chips, so exactly one of them ends up checked.
          for (const other of types.children) other.setAttribute('aria-checked', String(other === chip.el));
          void search();
        });
        return chip.el;
      }),
    );
  };

  const magnifier = h('button').attr({ type: 'button', 'aria-label': displayText('搜索模板') });
  magnifier.child(icon(SEARCH_OUTLINED_SVG)).on('click', () => void search());
  const input = new LmInput(searchPlace, {
    placeholder: displayText('搜索模板'),
    value: searches.get(host),
    allowClear: true,
    suffix: magnifier.el,
    onInput: (text) => {
      // Stored before the search, which takes the text from here and not from the field. Other
      // texts wait for Enter or the button.
      searches.set(host, text);
      if (text === '') void search();
    },
    onPressEnter: () => void search(),
  });
  const modal = openDialog({
    title: '模板中心',
    width: 'min(92vw, 1280px)',
    content,
    footer: null,
    closed: () => {
      release();
      input.destroy();
    },
  });
  // Without the folders the dialog still works: the chips then come from the templates alone.
  const folders = getTemplateFolders().catch((error): string[] => {
    console.error(error);
    return [];
  });
  // Both requests run side by side, and the chips appear when both are done. A search that failed
  // or was overtaken gives undefined and counts as no templates. The `Set` keeps a folder that
  // both name from getting two chips.
  void Promise.all([folders, search()]).then(([names, templates = []]) => {
    const ofTemplates = templates.map((template) => template.type ?? '');
    showTypes([...new Set([...names, ...ofTemplates])].filter(Boolean));
  });
}
