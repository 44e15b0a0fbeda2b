/*
 * Turns places of the pointer into parts of a colour, and the colour back into places of the
 * handles. Palette and bars share one path: a drag gives shares from 0 to 1, `setHsb` takes them,
 * and the end of the drag calls `complete`. The pointer never moves a handle directly; that
 * happens in `refresh`, which reads the owner's colour again.
 */
import { generateColor } from '../../kernel/colour/LmColor';
import { listenDrag } from '../base/drag';
import { h } from '../base/h';
import { applyColorSurface } from './surface';
import type { PanelOwner, PanelPart } from './types';

/** Follows the pointer on an area: how far it is from the left and from the top, each 0 to 1. */
function listenArea(area: HTMLElement, owner: PanelOwner, move: (x: number, y: number) => void) {
  const apply = (event: PointerEvent) => {
    // Measured anew at each event, so an area that has scrolled or changed its size during a drag
    // still gives the right share.
    const { left, top, width, height } = area.getBoundingClientRect();
    // On a width of 200, an offset of 50 gives 0.25, while 260 gives 1 and -10 gives 0. A length
    // of 0 gives 0, since dividing by it would give no usable number.
    const share = (offset: number, length: number) => (length ? Math.min(Math.max(offset / length, 0), 1) : 0);
    move(share(event.clientX - left, width), share(event.clientY - top, height));
  };
  return listenDrag(area, { start: apply, move: apply, end: () => owner.complete() });
}

/** The field in which a place stands for a saturation and a brightness. */
export function createPalette(owner: PanelOwner): PanelPart {
  const { prefix } = owner;
  const handle = h('div', `${prefix}-palette-handle`);
  const palette = h('div', `${prefix}-palette`).children(
    h('div', `${prefix}-palette-saturation`),
    h('div', `${prefix}-palette-brightness`),
    handle,
  );
  // The top is bright and y grows downwards, hence `1 - y`: a quarter of the way down is a
  // brightness of 0.75, which `refresh` puts back at 25% from the top.
  const release = listenArea(palette.el, owner, (x, y) => owner.setHsb({ ...owner.activeHsb, s: x, b: 1 - y }));
  return {
    el: palette.el,
    refresh() {
      const { h: hue, s, b } = owner.activeHsb;
      // Saturation and brightness are fixed at 1 here, so the ground depends on the hue alone and
      // stays put while the handle moves across it.
      palette.css('backgroundColor', generateColor({ h: hue, s: 1, b: 1, a: 1 }).toHexString());
      handle.css({ left: `${s * 100}%`, top: `${(1 - b) * 100}%` });
    },
    destroy: release,
  };
}

/** The bars for hue and alpha beside a preview: one half with the plain colour, one with its transparency. */
export function createBars(owner: PanelOwner): PanelPart {
  const { prefix, options } = owner;
  const preview = h('div', `${prefix}-preview`);
  const blockPreview = h('div', `${prefix}-block-preview`);
  const hueHandle = h('div', `${prefix}-slider-handle`);
  const hueBar = h('div', `${prefix}-hue-bar`).child(hueHandle);
  const alphaHandle = h('div', `${prefix}-slider-handle`);
  const alphaBar = h('div', `${prefix}-alpha-bar`);
  const alphaWrap = h('div', `${prefix}-alpha-bar-wrap`).children(alphaBar, alphaHandle);
  const column = h('div', `${prefix}-sliders-col`).child(hueBar);
  // Without alpha the bar is left out of the column but still exists, so the listener and
  // `refresh` below need no case of their own.
  if (!options.disabledAlpha) column.child(alphaWrap);

  const releases = [
    listenArea(hueBar.el, owner, (x) => {
      // Only an exact 0 is replaced: a grey with s 0 and b 0.5 becomes s 1 and b 0.5, while an s
      // of 0.2 stays. Halfway along the bar the hue is 180.
      const { s, b, a } = owner.activeHsb;
      // Black, white and grey have no hue that could show.
      owner.setHsb({ h: x * 360, s: s || 1, b: b || 1, a });
    }),
    listenArea(alphaWrap.el, owner, (x) => owner.setHsb({ ...owner.activeHsb, a: x })),
  ];
  return {
    el: h('div', `${prefix}-controls`).children(preview, column, blockPreview).el,
    refresh() {
      const { activeColor, activeHsb } = owner;
      const { r, g, b, a } = activeColor.toRgb();
      const opaque = `rgb(${r}, ${g}, ${b})`;
      // An alpha of 1 keeps the checkerboard out of this half; the other half gets the real alpha
      // and squares of a fixed size.
      applyColorSurface(preview.el, opaque, 1, activeColor.cleared);
      applyColorSurface(blockPreview.el, activeColor.toRgbString(), a, activeColor.cleared, '14px');
      const hue = generateColor({ h: activeHsb.h, s: 1, b: 1, a: 1 }).toHexString();
      hueHandle.css({ left: `${(activeHsb.h / 360) * 100}%`, backgroundColor: hue });
      alphaBar.css('backgroundImage', `linear-gradient(to right, rgba(${r}, ${g}, ${b}, 0), ${opaque})`);
      alphaHandle.css({ left: `${a * 100}%`, backgroundColor: activeColor.toRgbString() });
    },
    destroy() {
      for (const release of releases) release();
    },
  };
}
