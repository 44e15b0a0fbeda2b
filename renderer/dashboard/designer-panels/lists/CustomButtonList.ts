/*
 * Lets an author keep a list of named buttons, each with a target to jump to. ListControl holds
 * the records and reports them; adding and editing both run through the same dialog, which has a
 * text row and a row of widget 'target'. TargetControl is a single button that hands its click to
 * the page's askTarget and reports the answer.
 */
import type { PenetrationConfig } from '../../../contracts/dashboard';
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import type { CustomButton } from '../../runtime/toolbar/buttons';
import type { PanelContext, SchemaItem } from '../contracts';
import { editItems } from '../editItems';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { ListControl } from './ListControl';

/** Where a click leads. The page's own dialog asks for it. */
export class TargetControl extends PropertyControl<PenetrationConfig | null> {
  readonly el = h('div', `${cssPrefix}-target`).el;
  private target: PenetrationConfig | null;
  private readonly button: LmButton;

  constructor(item: SchemaItem, { options }: PanelContext) {
    const { key = '', disabled } = item;
    super({ key, default: item.default as PenetrationConfig | null });
    this.target = (item.default as PenetrationConfig | null) ?? null;
    this.button = new LmButton(this.el, {
      size: 'small',
      disabled: Boolean(disabled) || !options.askTarget,
      onClick: async () => {
        // A button of the whole dashboard has no values to hand on.
        const target = await options.askTarget?.(this.target, []);
        // An empty answer keeps the old target and reports nothing.
        if (!target) return;
        this.setValue(target);
        this.trigger('config_update', { key, value: target });
      },
    });
    // The button is made without a caption, so this call gives it its first one.
    this.setValue(this.target);
  }

  getValue(): PenetrationConfig | null {
    return this.target;
  }

  setValue(target: PenetrationConfig | null | undefined): void {
    this.target = target ?? null;
    // The report name wins over the link, and an empty string falls through too: { reportName: '',
    // linkUrl: 'a' } shows 'a'.
    this.button.setChildren(target?.reportName || target?.linkUrl || t('xuanzemubiao'));
  }

  destroy(): void {
    this.button.destroy();
    this.el.remove();
  }
}

async function edit(button: CustomButton, context: PanelContext): Promise<CustomButton | null> {
  const items: SchemaItem[] = [
    { title: t('mingcheng'), key: 'name', widget: 'input', default: button.name ?? '' },
    { title: t('tiaozhuanmubiao'), key: 'content', widget: 'target', default: button.content },
  ];
  const edited = await editItems({ title: t('zidingyianniu'), width: 420 }, items, context);
  // Fields without a row in the dialog survive from the old button; null passes through, and the
  // list then stays as it was.
  return edited && { ...button, ...edited };
}

/** The buttons that an author adds to the toolbar of a dashboard. */
export class CustomButtonList extends ListControl<CustomButton> {
  constructor(item: SchemaItem, context: PanelContext) {
    super(item, () => ({
      nameOf: ({ name = '' }) => name,
      addLabel: t('enspxinzeng'),
      create: () => edit({}, context),
      edit: (button) => edit(button, context),
    }));
  }
}
