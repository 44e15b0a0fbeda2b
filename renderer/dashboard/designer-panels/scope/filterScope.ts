/*
 * Shows which widgets a filter control drives: a link button, and below it either a table of the
 * driven widgets or a notice that there are none. The button opens the dialog, whose answer goes
 * through setValue, which redraws the table, and is then announced as config_update. A value that
 * is set from outside takes the same way but announces nothing.
 */
import './scope.css';
import type { FilterScopeEntry } from '../../../contracts/dashboard';
import { recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import type { PanelContext, SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { scopeRows } from './rows';
import { editFilterScope } from './scopeDialog';

const NAME = `${cssPrefix}-scope`;

/** The widgets that a filter control drives. */
export class filterScope extends PropertyControl<FilterScopeEntry[]> {
  readonly el = h('div', `${NAME}_control`).el;
  override readonly isWide = true;
  private scope: FilterScopeEntry[] = [];
  private readonly button: LmButton;
  private readonly summary = h('table', `${NAME}_summary`);
  private readonly notice = h('p', `${NAME}_missing`).innerText(t('haimeiyoukongzhi'));

  constructor(
    item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    const { key = '', disabled } = item;
    super({ key, default: item.default as FilterScopeEntry[] });
    this.button = new LmButton(this.el, {
      type: 'link',
      size: 'small',
      disabled: Boolean(disabled),
      children: t('bianjikongzhifanwei'),
      onClick: async () => {
        const scope = await editFilterScope(this.scope, context);
        // Without an answer the value stays and nothing is announced. An empty list is an answer,
        // too.
        if (!scope) return;
        this.setValue(scope);
        // Comes after setValue, so a listener that asks getValue gets the new scope.
        this.trigger('config_update', { key, value: scope });
      },
    });
    this.el.append(this.notice.el, this.summary.el);
    this.setValue(item.default as FilterScopeEntry[]);
  }

  getValue(): FilterScopeEntry[] {
    return this.scope;
  }

  setValue(scope: FilterScopeEntry[] | undefined): void {
    this.scope = recordsIn(scope) as unknown as FilterScopeEntry[];
    const { page, sources } = this.context;
    // Names of today: records may have none, or that of an earlier title.
    const known = new Map(scopeRows({ page, sources, scope: [] }).map(({ entry }) => [String(entry.id), entry]));
    // Entries that are switched off are only left out of the table; the value keeps them.
    const driven = this.scope.filter(({ isuse }) => isuse);
    this.summary.el.hidden = driven.length === 0;
    this.notice.el.hidden = driven.length > 0;
    this.summary.el.replaceChildren(
      h('tr').children(h('th').innerText(t('kongjian')), h('th').innerText(t('guanlianziduancanshu'))).el,
      ...driven.map((entry) => {
        // A widget that is no longer on the page keeps the name stored in its entry. Without one,
        // the id is shown: an entry with id 7 and no name reads "7".
        const { name = String(entry.id), random = '' } = known.get(String(entry.id)) ?? entry;
        return h('tr').children(h('td').innerText(name + random), h('td').innerText(entry.filed)).el;
      }),
    );
  }

  destroy(): void {
    this.button.destroy();
    this.el.remove();
  }
}
