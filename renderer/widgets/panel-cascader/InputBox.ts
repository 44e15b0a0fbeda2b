/*
 * Draws the closed field and holds no choice of its own: its owner passes in texts, tags and
 * states. The arrow has two roles, as it turns into a cross under the pointer while there is
 * something to clear. A search text goes into the main input for a single choice and into a
 * separate one among the tags for several, and `$field` is whichever applies.
 */
import { type ElementWrapper, h } from '../base/h';
import type { CascaderConfig } from './config';
import { createIcon, setIcon } from './icons';

const ARROW = 'lm-cascader-icon-down';

interface InputBoxOptions {
  config: CascaderConfig;
  onClear: () => void;
}

/** What a closed cascader shows: the chosen path, or a tag for each chosen node. */
export class InputBox {
  readonly $container = h('div', 'lm-cascader');
  /** The field that a search text goes into. */
  readonly $field: ElementWrapper<HTMLInputElement>;
  private readonly $box = h('div', 'el-input el-input--suffix');
  private readonly $input = h('input', 'el-input__inner').attr({ type: 'text', autocomplete: 'off' });
  private readonly $arrow = createIcon('down', ARROW);
  private readonly $tags = h('div', 'el-cascader__tags');
  private readonly $search: ElementWrapper<HTMLInputElement> | null = null;
  /**
   * Kept so that the arrow can be turned again after its drawing was swapped.
   */
  private isOpen = false;
  /**
   * Whether a click on the arrow clears. `showsClear` is only what is drawn at the moment.
   */
  private canClear = false;
  private showsClear = false;

  constructor({ config, onClear }: InputBoxOptions) {
    const { placeholder, filterable, props } = config;
    // Null leaves the attribute out and an empty string sets it, so this input takes typing only
    // in a single choice with search.
    this.$input.attr({ placeholder, readonly: filterable && !props.multiple ? null : '' });
    this.$arrow.css('fontSize', '12px').on('click', (event) => {
      // With nothing to clear the click goes on to the container, like one anywhere else on it.
      // Otherwise it is stopped, so that clearing doesn't also toggle the panel.
      if (!this.canClear) return;
      event.stopPropagation();
      onClear();
    });
    const suffix = h('span', 'el-input__suffix').child(h('span', 'el-input__suffix-inner').child(this.$arrow));
    this.$container.children(this.$box.children(this.$input, suffix), this.$tags);
    this.$container.on('mouseenter', () => this.showClearIcon(this.canClear));
    this.$container.on('mouseleave', () => this.showClearIcon(false));
    if (filterable && props.multiple) {
      this.$search = h('input', 'el-cascader__search-input').attr({ type: 'text', autocomplete: 'off', placeholder });
      this.$tags.child(this.$search);
    }
    this.$field = this.$search ?? this.$input;
    this.setMultiple(props.multiple);
  }

  setMultiple(isMultiple: boolean): void {
    this.$tags.is_show(isMultiple);
  }

  setOpen(isOpen: boolean): void {
    this.isOpen = isOpen;
    this.$arrow.active(isOpen, 'is-reverse');
    this.$box.active(isOpen, 'is-focus');
  }

  setDisabled(isDisabled: boolean): void {
    this.$container.active(isDisabled, 'is-disabled');
    this.$box.active(isDisabled, 'is-disabled');
    this.$input.el.disabled = isDisabled;
    if (this.$search) this.$search.is_show(!isDisabled).el.disabled = isDisabled;
  }

  /** Whether the arrow turns into a cross under the pointer. */
  setClearable(canClear: boolean): void {
    this.canClear = canClear;
    // The pointer may already rest on the field when the choice changes, and then no `mouseenter`
    // follows. So the hover state is asked for directly.
    this.showClearIcon(canClear && this.$container.el.matches(':hover'));
  }

  setText(text: string): void {
    this.$input.val(text);
  }

  setTags($tags: readonly ElementWrapper[], placeholder: string): void {
    // Removes the tags alone, since the search input lives in the same element and must keep its
    // text and focus.
    for (const tag of this.$tags.el.querySelectorAll('.el-tag')) tag.remove();
    // Tags go before the search input; without one, null makes `insertBefore` append them.
    for (const $tag of $tags) this.$tags.el.insertBefore($tag.el, this.$search?.el ?? null);
    // The height set last time has to go before measuring, or the field could never shrink again.
    // If the tags then take 60 pixels and the input 40, the input is set to 64.
    this.$input.css('height', '');
    const { offsetHeight } = this.$tags.el;
    if (offsetHeight > this.$input.el.offsetHeight) this.$input.css('height', `${offsetHeight + 4}px`);
    for (const $field of [this.$input, this.$search]) {
      // The placeholder shows only while there are no tags.
      $field?.attr('placeholder', $tags.length > 0 ? null : placeholder);
    }
  }

  private showClearIcon(isShown: boolean): void {
    if (isShown === this.showsClear) return;
    this.showsClear = isShown;
    // The turn is applied anew after the swap, so an open field keeps its arrow reversed.
    setIcon(this.$arrow, isShown ? 'clear' : 'down', ARROW).active(this.isOpen, 'is-reverse');
  }
}
