import { listen, type Release } from '../../../../widgets/base/events';
import { bindTouch } from '../../../../widgets/report/dom';
import type { Sheet } from '../Sheet';
import { type Drag, selecting } from './drags';
import { CORNER } from './hits';

/** A wheel turns by notches of a hundred and more; what is less comes from a trackpad. */
const TRACKPAD = 50;
const ZOOM_STEP = 0.02;
const ZOOM = { least: 0.1, most: 4 };

/** The wheel moves the sheet, and sizes it with Ctrl or ⌘. */
export function bindWheel(sheet: Sheet): Release {
  let zoom: number | undefined;
  let frame = 0;

  const turnZoom = (isDown: boolean) => {
    const scale = (zoom ?? sheet.data.sheetScale) + (isDown ? -ZOOM_STEP : ZOOM_STEP);
    zoom = Math.min(Math.max(Math.round(scale * 100) / 100, ZOOM.least), ZOOM.most);
    // A wheel turns several times in a frame, and each size is a new picture.
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      if (zoom !== undefined) sheet.$parent.applyZoom?.(zoom);
      zoom = undefined;
    });
  };

  const stop = listen(
    sheet.el.el,
    'wheel',
    (event) => {
      const { deltaX, deltaY } = event;
      if (event.ctrlKey || event.metaKey) {
        event.preventDefault();
        turnZoom(deltaY > 0);
        return;
      }
      const { data } = sheet;
      // With Shift a mouse turns sideways.
      const [across, down] = event.shiftKey && !deltaX ? [deltaY, 0] : [deltaX, deltaY];
      const step = () => sheet.rules.wheelStep?.(data) ?? (data.rows.axis.size(data.scroll.ri) || data.rows.height);
      const y = Math.abs(down) < TRACKPAD ? down : Math.sign(down) * step();
      const isDown = Math.abs(down) > Math.abs(across);
      const before = data.scroll.y;
      sheet.scrollBy(Math.abs(across) >= Math.abs(down) ? across : 0, Math.abs(down) >= Math.abs(across) ? y : 0);
      // Where the sheet ends, the page around it goes on. Sideways that would leave the page.
      if (!isDown || data.scroll.y !== before) event.preventDefault();
    },
    { passive: false },
  );
  return () => {
    stop();
    cancelAnimationFrame(frame);
  };
}

/** Fingers move the sheet, but at the corner of the selection they take that on to other cells. */
export function bindFingers(sheet: Sheet): Release {
  const overlay = sheet.overlayerEl.el;
  let taken: Drag | undefined;
  const letGo = () => {
    taken?.end();
    taken = undefined;
  };
  const releases = [
    listen(overlay, 'touchmove', ({ target, touches }) => {
      if (!(target as HTMLElement).matches(CORNER)) return;
      const { ri, ci } = sheet.data.selector;
      taken ??= selecting(sheet, ri, ci);
      taken.move(touches[0]!);
    }),
    bindTouch(overlay, {
      move(direction, distance) {
        if (taken) return;
        const length = distance / sheet.sheetScale;
        const isLevel = direction === 'left' || direction === 'right';
        // The sheet follows the finger.
        const step = direction === 'left' || direction === 'up' ? length : -length;
        sheet.scrollBy(isLevel ? step : 0, isLevel ? 0 : step);
      },
    }),
    listen(overlay, 'touchend', letGo),
    listen(overlay, 'touchcancel', letGo),
  ];
  return () => {
    for (const release of releases) release();
  };
}
