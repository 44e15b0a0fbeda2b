import en from '../../locales/en/chartdesigner.json';
import zh from '../../locales/zh/chartdesigner.json';
import { createTranslations } from '../../platform/translations';
import { EventRegistry } from '../../widgets/base/events';
import { LmModal } from '../../widgets/modal/LmModal';

/** What all panels of the designers share. */

/** The first part of every class name in the designers. */
export const cssPrefix = 'lmchart';

/** How many rows a preview asks for, unless its author wants to see all. */
export const defaultPreviewRow = 100;

const texts = createTranslations('chartdesigner', { zh, en });

/** A text that the designers can say. */
export type TextKey = keyof typeof zh;

export const { setLang, getLang, extend } = texts;

/** The text of a key, as plain text. Names of fields, datasets and the like go on the page as text, too. */
export const t: (key: TextKey | null | undefined, values?: Record<string, unknown>) => string = texts.t;

interface ConfirmOptions<Value> {
  content_title: string;
  content: string;
  fn: (value: Value | null) => unknown;
}

/** Asks before something is done for good. `fn_data` says to what, such as the tab to delete. */
export class messageDox<Value = unknown> extends EventRegistry {
  fn_data: Value | null = null;
  private modal?: LmModal;

  constructor(private readonly options: ConfirmOptions<Value>) {
    super();
  }

  show(): void {
    this.modal?.destroy();
    const { content_title: title, content, fn } = this.options;
    this.modal = LmModal.confirm({
      title,
      content,
      centered: true,
      okText: t('queding'),
      cancelText: t('quxiao'),
      className: `${cssPrefix}-messageDox`,
      classNames: { root: `${cssPrefix}-messageDox_root` },
      onOk: () => fn(this.fn_data),
    });
  }

  destroy(): void {
    this.modal?.destroy();
    this.modal = undefined;
  }
}
