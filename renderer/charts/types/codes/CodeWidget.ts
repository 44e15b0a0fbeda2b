/*
 * Turns the first row of the bound data into an SVG code with a caption. A subclass calls
 * describe() from its definition() to set the defaults, and its kindOf() maps the saved type name
 * to a kind for drawCode(). prepare() hands on the promise of missingCodes(), if there is one.
 * draw() then merges the settings, makes the code and replaces the whole content of the control.
 */
import './codes.css';
import { mergeRecords } from '../../../kernel/records';
import { type CodeKind, drawCode, missingCodes } from '../../../platform/codes';
import { h } from '../../../widgets/base/h';
import { drawing } from '../../../widgets/base/icons';
import { chartshow } from '../../core/base/chartshow';
import { captionSettings, paddings, withCaption } from '../shared/caption';
import { DisplayWidget } from '../shared/DisplayWidget';

/** What is encoded where there is nothing. */
const NOTHING = '0000';

/** The first value as a code for machines, and the second one as its caption. */
export abstract class CodeWidget extends DisplayWidget {
  protected abstract readonly wrapperName: string;

  /** The kind that a name in the settings stands for. */
  protected abstract kindOf(type: string): CodeKind | undefined;

  protected describe(type: string): void {
    Object.assign(this.definitions, {
      columnName: chartshow.t('ziduan'),
      designerScale: 2,
      dataType: 3,
      synchronization: true,
      defaultOption: { codeSet: { type }, chartBasic: paddings(), imageText: captionSettings() },
    });
  }

  /**
   * The saved config is laid over the defaults, so codeSet.type has a value even where a record
   * keeps none.
   */
  get #settings() {
    const { defaultOption } = this.definitions;
    return mergeRecords(defaultOption, this.chartConfig) as {
      codeSet: { type: string };
      chartBasic: unknown;
      imageText: ReturnType<typeof captionSettings>;
    };
  }

  protected get firstRow(): readonly unknown[] {
    return this.dataHandler.df?.$data[0] ?? [];
  }

  override prepare(): Promise<void> | undefined {
    return missingCodes();
  }

  /** Nothing where the kind is unknown, or can't hold the text. */
  #code(type: unknown): SVGElement | null {
    const kind = this.kindOf(String(type));
    try {
      // Only null and undefined become 0000: a value of 0 is encoded as "0", and an empty text is
      // passed on as it is.
      return kind ? drawing(drawCode(kind, String(this.firstRow[0] ?? NOTHING), { showText: false })) : null;
    } catch {
      return null;
    }
  }

  protected captionText(): unknown {
    // A missing second value, or one without a second measure, comes back unformatted. BarCode
    // relies on that, as its ?? replaces just null and undefined.
    const [, second] = this.firstRow;
    const measure = this.dataHandler.bindMeasures[1];
    return second === undefined || second === null || !measure ? second : this.dataHandler.formatValue(measure, second);
  }

  protected draw(): void {
    const settings = this.#settings;
    const box = h('div', 'qrcode_box').child(this.#code(settings.codeSet.type));
    const wrapper = withCaption(this.wrapperName, box, this.captionText(), settings);
    this.controlEl.el.replaceChildren(wrapper.el);
  }
}
