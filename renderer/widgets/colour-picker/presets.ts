/*
 * Shows preset colours as buttons and marks those that match the picker's colour. The presets are
 * first brought into groups, each group becomes a row of swatches, and the rows go either straight
 * into the block or into a folding list. The CSS text of a colour is its label and also what
 * `refresh` compares.
 */
import { generateColor, isBright } from '../../kernel/colour/LmColor';
import { h } from '../base/h';
import { LmCollapse } from '../layout/LmCollapse';
import { LmDivider } from '../layout/LmDivider';
import { applyColorSurface } from './surface';
import type { ColorPickerOptions, PanelOwner, PanelPart, PresetGroup } from './types';

/**
 * Plain texts are gathered into one unlabelled group at the front: "#f00", a group A and "#0f0"
 * become a group of the two texts, then A.
 */
function toGroups(presets: ColorPickerOptions['presets']): PresetGroup[] {
  const list = [...(presets ?? [])] as (PresetGroup | string)[];
  const colors = list.filter((preset) => typeof preset === 'string');
  const groups = list.filter((preset) => typeof preset !== 'string');
  return colors.length > 0 ? [{ colors }, ...groups] : groups;
}

/** Colours to choose with one click, in groups that fold. Nothing without presets. */
export function createPresets(owner: PanelOwner): PanelPart | null {
  const groups = toGroups(owner.options.presets);
  if (groups.length === 0) return null;
  const prefix = `${owner.prefix}-presets`;
  const swatches: { el: HTMLElement; css: string }[] = [];

  const rows = groups.map((group) => {
    const buttons = group.colors.map((input) => {
      const colour = generateColor(input);
      const css = colour.toCssString();
      const swatch = h('button', `${prefix}-color`)
        .attr({ type: 'button', 'aria-label': css })
        .active(isBright(colour), `${prefix}-color-bright`)
        .on('click', () => {
          owner.setColor(colour);
          // A click is a whole edit with no drag to end it, so it is completed at once, after the
          // new colour is set.
          owner.complete();
        });
      if (colour.isGradient()) swatch.css('backgroundImage', css);
      else applyColorSurface(swatch.el, css, colour.toRgb().a, false);
      swatches.push({ el: swatch.el, css });
      return swatch;
    });
    return h('div', `${prefix}-items`).children(...buttons).el;
  });

  const block = h('div', prefix);
  let collapse: LmCollapse | null = null;
  // A lone group without a label would have nothing to fold it by, so `collapse` stays null.
  if (groups.length === 1 && !groups[0]!.label) {
    block.child(rows[0]);
  } else {
    // A missing or empty key is made from the place, such as "panel-1", and a group is open unless
    // `defaultOpen` is exactly false.
    const items = groups.map(({ key, label }, index) => ({
      key: key || `panel-${index}`,
      label: label ?? '',
      children: rows[index],
      defaultOpen: groups[index]!.defaultOpen !== false,
    }));
    const defaultActiveKey = items.filter((item) => item.defaultOpen).map((item) => item.key);
    collapse = new LmCollapse(block.el, { items, defaultActiveKey, ghost: true, bordered: false });
  }
  const frame = h('div');
  const divider = new LmDivider(frame.el);
  return {
    el: frame.child(block).el,
    refresh() {
      // This is the picker's whole colour, not the active stop, so a gradient preset can match
      // too. Presets with the same CSS text are all marked.
      const shown = owner.color.toCssString();
      for (const { el, css } of swatches) el.classList.toggle(`${prefix}-color-checked`, css === shown);
    },
    destroy() {
      collapse?.destroy();
      divider.destroy();
    },
  };
}
