/*
 * Translates a select's texts before the kit's select sees them, at construction and whenever the
 * list is replaced. The caller's objects stay unchanged.
 */
import { classNamesOf } from '../base/cls';
import { LmSelect as KitSelect, type SelectEntry, type SelectMode, type SelectOptions } from '../select/LmSelect';
import { translateDisplayOptions, translateOption } from './displayText';
import { SHEET_UI_POPUP_CLS } from './dom';

/** The report engine's select: its texts in the display language, its list in the sheet's style. */
export class LmSelect<Value = unknown, Mode extends SelectMode = undefined> extends KitSelect<Value, Mode> {
  /**
   * The sheet's popup class comes first and the caller's popup classes follow; class names for
   * other parts are kept.
   */
  constructor(container: Node, options?: SelectOptions<Value, Mode>) {
    const { classNames } = options ?? {};
    super(container, {
      ...translateDisplayOptions<SelectOptions<Value, Mode>>(options),
      classNames: { ...classNames, popup: [SHEET_UI_POPUP_CLS, ...classNamesOf(classNames?.popup)] },
    });
  }

  /**
   * Object entries are replaced by translated copies, so they can't be found again by identity.
   */
  override setOptions(options: readonly SelectEntry<Value>[]): void {
    super.setOptions(options.map(translateOption));
  }
}
