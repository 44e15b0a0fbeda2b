/*
 * Lets the user choose in a dialog which widgets a filter control drives and by which field or
 * parameter. The rows come from scopeRows, and one view for each holds its current state; a choice
 * makes a new row with the functions of ./rows and hands it to the view. Datasets are read in the
 * background, once for each source, and unlock their rows when they arrive. After a change the
 * checkbox in the head is worked out anew from all views, and on confirming the entries are read
 * from them.
 */
import type { DataSource, FilterControl, FilterScopeEntry } from '../../../contracts/dashboard';
import { type BoundField, FieldType } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmCheckbox } from '../../../widgets/choice/LmCheckbox';
import { LmSelect } from '../../../widgets/select/LmSelect';
import type { PanelContext } from '../contracts';
import { readDataset } from '../dataset';
import { openDialog } from '../openDialog';
import { cssPrefix, t } from '../toolkit';
import {
  canBeUsed,
  FIELD,
  isUnsuited,
  offeredTo,
  PARAMETER,
  type ScopeRow,
  scopeRows,
  targetOf,
  targetsOf,
  withMatch,
  withTarget,
  withTargets,
  withType,
  withUse,
} from './rows';

const NAME = `${cssPrefix}-scope`;

const TYPE_NAMES = {
  [FieldType.date]: 'riqi',
  [FieldType.number]: 'shuzhi',
  [FieldType.text]: 'zifuchuan',
} as const;

/** What the column of types says of a row. */
function stateOf(own: ScopeRow): string {
  // Has to come first: a row whose dataset failed has no targets either, and would be shown as
  // loading for good.
  if (own.isLost) return t('shujujiweiduqu');
  if (!own.targets) return t('duquzhong');
  const target = targetOf(own);
  const type = target && t(TYPE_NAMES[target.data_type]);
  if (type) return isUnsuited(own) ? t('leixingbufu', { type }) : type;
  // The dataset is known but has no such target: either none is chosen, or the stored name is not
  // among its fields or parameters.
  return t(own.entry.filed === '' ? 'wuziduancanshu' : 'ziduanyibucunzai');
}

const row = () => h('div', `${NAME}_row`).attr('role', 'row');
const cell = (role = 'cell') => h('div').attr('role', role);

/** One widget and how it is driven. A choice draws its own row alone. */
class RowView {
  readonly el = row();
  private readonly type: LmSelect<typeof FIELD | typeof PARAMETER>;
  private readonly target: LmSelect<string>;
  private readonly state = cell().addClass(`${NAME}_state`);
  private readonly use: LmCheckbox;

  constructor(
    private own: ScopeRow,
    changed: () => void,
  ) {
    const { name = '', random = '' } = own.entry;
    const [type, target, use] = [cell(), cell(), cell()];
    const label = name + random;
    this.el.children(cell('rowheader').attr('title', label).innerText(label), type, target, this.state, use);
    // The view takes the new row before the dialog is told, because the dialog counts the used
    // rows from the views.
    const edit = (next: ScopeRow) => {
      this.set(next);
      changed();
    };
    this.type = new LmSelect(type.el, {
      size: 'small',
      label: t('guanlianfangshi'),
      options: [
        { value: FIELD, label: t('ziduan') },
        { value: PARAMETER, label: t('canshu') },
      ],
      onChange: (value) => edit(withType(this.own, value!)),
    });
    this.target = new LmSelect<string>(target.el, {
      size: 'small',
      showSearch: true,
      hideSearchWhenClosed: true,
      label: t('guanlianziduancanshu'),
      onChange: (value = '') => edit(withTarget(this.own, value)),
    });
    this.use = new LmCheckbox(use.el, { onChange: (isUsed) => edit(withUse(this.own, isUsed)) });
    // The checkbox has no text of its own, so its accessible name has to say which widget it is
    // for.
    use.el.querySelector('input')!.setAttribute('aria-label', `${t('qiyong')} ${label}`);
    this.set(own);
  }

  get value(): ScopeRow {
    return this.own;
  }

  /**
   * Redraws the whole row from its new state. It does not call changed, so whoever sets rows from
   * outside has to run showAll afterwards.
   */
  set(next: ScopeRow): void {
    this.own = next;
    const { entry, targets } = next;
    this.el.active(!targets, `${NAME}_unknown`);
    this.type.setValue(Number(entry.type) === PARAMETER ? PARAMETER : FIELD);
    this.target.setOptions(offeredTo(next).map(({ name }) => ({ value: name, label: name })));
    this.target.setValue(entry.filed || undefined);
    // While the targets are unknown, a stored name does not count as missing.
    const isMissing = Boolean(targets && entry.filed && !targetOf(next));
    this.state.innerText(stateOf(next)).active(isMissing || isUnsuited(next), `${NAME}_missing`);
    this.state.attr('title', isUnsuited(next) ? t('xuanzehoumeiyoushuju') : null);
    this.use.setChecked(entry.isuse);
    // Until the dataset has come, nothing can be chosen, and the stored entry stays as it is.
    for (const field of [this.type, this.target]) field.setDisabled(!targets);
    // Stricter than for the selects: where a dataset offers no field at all, the way to link can
    // still be changed, but there is nothing to switch on.
    this.use.setDisabled(!canBeUsed(next));
  }

  destroy(): void {
    for (const part of [this.type, this.target, this.use]) part.destroy();
  }
}

/** Dates and numbers, or what the control offers to choose from. A search for a text suits every field. */
function comparedBy(context: PanelContext, field: BoundField | undefined): FieldType | undefined {
  const { conditionType } = (context.preview() ?? {}) as Partial<FilterControl>;
  // The type set in the control goes before that of its field. With text the result is undefined,
  // and isUnsuited then marks no row.
  if (conditionType) return conditionType === FieldType.text ? undefined : conditionType;
  // Without a field, or with a type that is not among those of FieldType, nothing is compared.
  return field && Object.values(FieldType).find((type) => type === Number(field.data_type ?? field.type));
}

/** Asks which widgets a filter control drives, and through what. It opens at once; datasets are filled in as they come. */
export function editFilterScope(
  scope: readonly FilterScopeEntry[],
  context: PanelContext,
): Promise<FilterScopeEntry[] | null> {
  const { page, sources, chart, options } = context;
  const [field] = context.fields().indexs;
  const match = field && (field.field ?? field.name);
  const compares = comparedBy(context, field);
  const rows = scopeRows({ page, sources, own: chart?.id, scope });
  // The arrow puts off the access to showAll, which is declared further down and could not be read
  // yet while the views are made.
  const views = rows.map((one) => new RowView({ ...one, compares }, () => showAll()));
  // Datasets may answer after the dialog has closed. The views are destroyed by then and must not
  // be drawn again.
  let isOpen = true;

  const headUse = cell('columnheader');
  const all = new LmCheckbox(headUse.el, {
    children: t('qiyong'),
    onChange: (isUsed) => {
      // Rows that can't be used come back from withUse unchanged, so a stored use survives while
      // its dataset is unknown.
      for (const view of views) view.set(withUse(view.value, isUsed));
      showAll();
    },
  });
  // Counts usable rows only. With three rows, of which two are usable and one of these is used, 1
  // of 2 gives the mixed state; the third has no say. If none is usable, the box is unchecked and
  // disabled.
  const showAll = () => {
    const usable = views.filter(({ value }) => canBeUsed(value));
    const used = usable.filter(({ value }) => value.entry.isuse).length;
    all.setChecked(used > 0 && used === usable.length);
    all.setIndeterminate(used > 0 && used < usable.length);
    all.setDisabled(usable.length === 0);
  };
  showAll();

  const read = async (source: DataSource) => {
    // Compares the source objects themselves, as does the set that starts the reads. New rows are
    // spread from old ones and keep the same object.
    const own = views.filter(({ value }) => value.source === source);
    try {
      const { columns, params } = await readDataset(source, options);
      const targets = targetsOf(columns, params);
      if (isOpen) for (const view of own) view.set(withTargets(view.value, targets, match));
    } catch (error) {
      console.warn('[filter scope] dataset:', error);
      // The targets stay undefined, so the row remains locked and its entry is given back
      // untouched.
      if (isOpen) for (const view of own) view.set({ ...view.value, isLost: true });
    }
    if (isOpen) showAll();
  };
  // Rows that share a source share one read. Failures are caught within, so nobody has to wait for
  // the promise.
  for (const source of new Set(views.map(({ value }) => value.source))) void read(source);

  const content = h('div', NAME);
  // Without a field of the control there is no name to match by, and so no button.
  const matching =
    match === undefined
      ? undefined
      : new LmButton(content.el, {
          type: 'link',
          size: 'small',
          children: t('zhinengshibiepeizhi', { name: match }),
          onClick: () => {
            for (const view of views) view.set(withMatch(view.value, match));
            showAll();
          },
        });
  const heads = (['kongjian', 'guanlianfangshi', 'guanlianziduancanshu', 'ziduanleixing'] as const).map((key) =>
    cell('columnheader').innerText(t(key)),
  );
  content.child(
    views.length === 0
      ? h('p', `${NAME}_empty`).innerText(t('meiyoukekongzhi'))
      : h('div', `${NAME}_table`)
          .attr('role', 'table')
          .children(
            row()
              .addClass(`${NAME}_head`)
              .children(...heads, headUse),
            ...views.map(({ el }) => el),
          ),
  );
  return openDialog({
    title: t('bianjikongzhifanwei'),
    width: 820,
    content: content.el,
    // Gives the entries of all rows, also those that are off, with the names that scopeRows has
    // put in.
    read: () => views.map(({ value }) => value.entry),
    end() {
      isOpen = false;
      for (const part of [...views, all, matching]) part?.destroy();
    },
  });
}
