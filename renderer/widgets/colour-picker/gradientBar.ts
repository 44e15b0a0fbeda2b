import { generateColor, getGradientPercentColor, LmColor } from '../../kernel/colour/LmColor';
import { listenDrag } from '../base/drag';
import { h } from '../base/h';
import type { PanelOwner, PanelPart } from './types';

/** A stop that is pulled this many pixels up or down leaves the gradient. */
const REMOVE_DISTANCE = 40;

/** The gradient with its stops, which can be added, moved and pulled off. */
export function createGradientBar(owner: PanelOwner): PanelPart {
  const { prefix } = owner;
  const stopClass = `${prefix}-gradient-stop`;
  const bar = h('div', `${prefix}-gradient-bar`);
  let startY = 0;

  const percentAt = ({ clientX }: PointerEvent) => {
    const { left, width } = bar.box();
    return Math.round(Math.min(Math.max(((clientX - left) / width) * 100, 0), 100));
  };

  function addStop(percent: number): void {
    const stops = owner.color.getColors();
    const texts = stops.map((stop) => ({ percent: stop.percent, color: stop.color.toRgbString() }));
    const added = { percent, color: generateColor(getGradientPercentColor(texts, percent)) };
    const sorted = [...stops, added].sort((one, other) => one.percent - other.percent);
    owner.setStops(sorted, sorted.indexOf(added));
  }

  function moveStop(event: PointerEvent): void {
    const stops = owner.color.getColors();
    const active = stops[owner.activeIndex];
    if (!active) return;
    if (Math.abs(event.clientY - startY) > REMOVE_DISTANCE && stops.length > 2) {
      const left = stops.toSpliced(owner.activeIndex, 1);
      // The next stop is not meant to follow it.
      drag.stop();
      owner.setStops(left, Math.min(owner.activeIndex, left.length - 1));
      owner.complete();
      return;
    }
    const moved = { ...active, percent: percentAt(event) };
    const sorted = stops.with(owner.activeIndex, moved).sort((one, other) => one.percent - other.percent);
    owner.setStops(sorted, sorted.indexOf(moved));
  }

  const drag = listenDrag(bar.el, {
    start(event) {
      const index = [...bar.el.children].indexOf(event.target as Element);
      startY = event.clientY;
      if (index >= 0) owner.activateStop(index);
      else addStop(percentAt(event));
    },
    move: moveStop,
    end: () => owner.complete(),
  });

  return {
    el: bar.el,
    refresh() {
      const stops = owner.color.getColors();
      // From left to right, whatever the direction of the gradient itself.
      bar.css('backgroundImage', new LmColor(stops).toCssString());
      // Markers are kept where they can be: one of them may be under the finger.
      while (bar.el.children.length > stops.length) bar.el.lastElementChild!.remove();
      while (bar.el.children.length < stops.length) bar.child(h('div', stopClass));
      stops.forEach(({ percent, color }, index) => {
        h(bar.el.children[index] as HTMLElement)
          .css({ left: `${percent}%`, backgroundColor: color.toRgbString() })
          .active(index === owner.activeIndex, `${stopClass}-active`);
      });
    },
    destroy: drag,
  };
}
