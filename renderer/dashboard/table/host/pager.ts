/*
 * Builds the bar under or above a table that shows row and page counts and lets a reader change
 * the page. The buttons and the number field only ask for a page through the `changePage`
 * callback; they don't change the bar themselves. `show` then brings in the page data, redraws the
 * texts and stores the current and last page, which the handlers read at the next click. The
 * elements are created once and updated in place.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import type { TextKey } from '../../../charts/core/definition/Block';
import type { PlainRecord } from '../../../kernel/records';
import { isRecord } from '../../../kernel/records';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { TableModel } from '../model/contracts';
import type { TableTokens } from '../theme/tokens';

/**
 * Any other `align`, or none, falls back to `flex-end` in `show`.
 */
const ALIGNMENTS: Readonly<Record<string, string>> = { left: 'flex-start', center: 'center' };

/**
 * The visible text is a bare glyph, so the label serves both as tooltip and as name for screen
 * readers.
 */
function createPagerButton(text: string, label: string, onClick: () => void): ElementWrapper<HTMLButtonElement> {
  return h('button', 'lm-table-v2__pager-button')
    .attr({ type: 'button', title: label, 'aria-label': label })
    .innerText(text)
    .on('click', onClick);
}

/** As much of a table as tells which page is shown. */
export interface PagedRows extends Pick<TableModel, 'meta'> {
  rows: { readonly length: number };
}

/** Turns the pages of a table. It is made once, so that nobody loses the focus when the table changes. */
export class Pager {
  readonly el: HTMLElement;
  readonly #size = h('span', 'lm-table-v2__pager-info');
  readonly #total = h('span', 'lm-table-v2__pager-info');
  readonly #pages = h('span', 'lm-table-v2__pager-pages');
  readonly #field: ElementWrapper<HTMLInputElement>;
  readonly #back: ElementWrapper<HTMLButtonElement>[];
  readonly #forth: ElementWrapper<HTMLButtonElement>[];
  /**
   * The click handlers read this and `#last` when clicked, not when created, so they follow
   * whatever `show` stored last.
   */
  #page = 1;
  #last = 1;

  /** `language`: one of its own, in place of the page's. */
  constructor(
    changePage: (page: number | string) => void,
    private readonly language?: string,
  ) {
    const t = this.#t;
    this.#back = [
      createPagerButton('«', t('shouye'), () => changePage(1)),
      createPagerButton('‹', t('shangyiye'), () => changePage(this.#page - 1)),
    ];
    this.#forth = [
      createPagerButton('›', t('xiayiye'), () => changePage(this.#page + 1)),
      createPagerButton('»', t('moye'), () => changePage(this.#last)),
    ];
    this.#field = h('input', 'lm-table-v2__pager-input')
      .attr({ type: 'number', min: 1, 'aria-label': t('dangqianye') })
      .on('keydown', ({ key }) => {
        if (key !== 'Enter') return;
        // The raw text goes out, perhaps empty or out of range, so the receiver of `changePage`
        // has to cope with strings.
        changePage(this.#field.val());
        // A number that there is no page of may have led to this one.
        this.#field.val(this.#page);
      });
    this.el = h('div', 'lm-table-v2__pager').children(
      this.#size,
      this.#total,
      ...this.#back,
      this.#field,
      this.#pages,
      ...this.#forth,
    ).el;
    h(this.el).is_show(false); // until there are pages
  }

  /**
   * `lng` comes after the spread, so the table's own language wins over one in `values`.
   */
  readonly #t = (key: TextKey, values?: Record<string, unknown>): string =>
    chartshow.t(key, this.language ? { ...values, lng: this.language } : values);

  /** Shows where the reader is; hidden while the table has no pages. */
  show(settings: PlainRecord, { rows, meta }: PagedRows, tokens: TableTokens): void {
    // Without a `pageSize` the table counts as unpaged and the bar stays hidden, whatever
    // `settings.show` says.
    const { currentPage = 1, totalPages = 1, totalRows = 0, pageSize } = meta;
    const isShown = Boolean(settings.show) && pageSize !== undefined;
    const own = isRecord(settings.pagination) ? settings.pagination : settings;
    const t = this.#t;
    h(this.el)
      .is_show(isShown)
      .active(isShown, 'lm-table-v2__pager--active')
      .css({
        order: settings.valign === 'top' ? '-1' : '1',
        justifyContent: ALIGNMENTS[String(settings.align)] ?? 'flex-end',
        '--lm-table-surface': tokens.surface,
        '--lm-table-text-color': tokens.text,
        '--lm-table-border-color': tokens.borderColor,
        '--lm-table-focus-color': tokens.focusColor,
        '--lm-table-font-family': tokens.fontFamily,
      });
    if (!isShown) return;
    // Counts the rows at hand: a last page of 7 with a page size of 20 says 7, while an empty one
    // says 20.
    this.#size.is_show(settings.showSize !== false).innerText(t('meiyetiao', { number: rows.length || pageSize }));
    this.#total.is_show(own.showPageCount !== false).innerText(t('gongtiao', { number: totalRows }));
    this.#pages.innerText(t('gongye', { number: totalPages }));
    for (const button of this.#back) button.disabled(currentPage <= 1);
    // On page 3 of 3 these are disabled and the back buttons work; on page 1 of 1 all four are
    // disabled.
    for (const button of this.#forth) button.disabled(currentPage >= totalPages);
    this.#field.attr('max', totalPages);
    // What somebody is typing stays.
    const isTyping = document.activeElement === this.#field.el && currentPage === this.#page;
    if (!isTyping) this.#field.val(currentPage);
    // Must follow the typing check, which compares the new page with the old one: after a real
    // page change the field is overwritten even while focused.
    this.#page = currentPage;
    this.#last = totalPages;
  }
}
