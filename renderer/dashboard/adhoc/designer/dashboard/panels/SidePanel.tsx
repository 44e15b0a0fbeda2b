/*
 * Chooses what stands beside the canvas from the panel key and, for settings, from whether
 * something is selected. The theme and layer panels build their own DOM, so Theme and Layers mount
 * them in an effect and destroy them on leaving. A theme draft lives in its panel and is only
 * previewed on the canvas; it reaches the canvas for good through the panel's 'apply' event, which
 * the button, a press in the header or tabs, and the save keys all trigger.
 */
import { Button } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { createDefaultVisualTheme } from '../../../../../charts/core/theme/dashboardPresets';
import { APPEARANCE_VERSION_THEME } from '../../../../../contracts/dashboard';
import { listen } from '../../../../../widgets/base/events';
import type { CanvasSelection } from '../../../../canvas/contracts';
import { LayerPanel } from '../../../../canvas/layers/LayerPanel';
import { VisualThemePanel } from '../../../../designer-panels/theme/VisualThemePanel';
import type { Board } from '../Board';
import type { PanelKey } from '../Header';
import { PageSettings } from './PageSettings';
import { WidgetSettings } from './WidgetSettings';

interface SidePanelProps {
  panel: PanelKey;
  board: Board;
  selection: CanvasSelection;
  onClose(): void;
}

/** What stands beside the canvas: settings of the page or of what is selected, the theme, or the layers. */
export function SidePanel({ panel, board, selection, onClose }: SidePanelProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  // Joining the selected ids into a key remounts WidgetSettings when the selection changes, so a
  // half-typed number or a form of the former widget is not carried over to the next.
  return (
    <aside className={`yqt-adhoc-board-side is-${panel}`} aria-label={t(`panels.${panel}`)}>
      {panel === 'theme' && <Theme board={board} onClose={onClose} />}
      {panel === 'layers' && <Layers board={board} />}
      {panel === 'settings' && selection.ids.length === 0 && <PageSettings board={board} />}
      {panel === 'settings' && selection.ids.length > 0 && (
        <WidgetSettings key={selection.ids.join()} board={board} selection={selection} />
      )}
    </aside>
  );
}

/** Every change is shown on the canvas, and holds when its author applies it. */
function Theme({ board, onClose }: { board: Board; onClose(): void }) {
  const { t } = useTranslation(['pages/adHocDashboard', 'common']);
  const place = useRef<HTMLDivElement>(null);
  const panel = useRef<VisualThemePanel>(undefined);
  useEffect(() => {
    const { canvas, options } = board;
    const own = new VisualThemePanel({ ...options, isBare: true });
    // A draft is laid over the canvas; a theme that is no draft needs no preview, and null takes
    // the overlay away.
    own.on('preview', (theme, isDraft) => canvas.previewVisualTheme(isDraft ? theme : null));
    own.on('apply', (theme) => {
      canvas.applyVisualTheme(theme);
      // The preview is dropped after the theme has been applied, so the canvas does not fall back
      // to the old theme in between.
      canvas.previewVisualTheme(null);
    });
    const { visualTheme } = board.config;
    // A board without a visual theme of its own starts from the default one, so the panel has
    // something to edit.
    own.update({ appearanceVersion: APPEARANCE_VERSION_THEME, visualTheme: visualTheme ?? createDefaultVisualTheme() });
    place.current!.append(own.el);
    panel.current = own;
    const releases = [
      // What is seen is saved. The buttons and keys of the designer around the page come later.
      listen(document, 'pointerdown', ({ target }) => isAround(target) && own.apply(), { capture: true }),
      listen(window, 'keydown', (event) => isSave(event) && own.apply(), { capture: true }),
    ];
    return () => {
      for (const release of releases) release();
      // Closing without applying ends here too: the draft vanishes from the canvas and the applied
      // theme shows again.
      canvas.previewVisualTheme(null);
      own.destroy();
    };
  }, [board]);
  return (
    <>
      <div ref={place} className="yqt-adhoc-board-form" />
      <footer>
        <Button onClick={onClose}>{t('close')}</Button>
        <Button
          type="primary"
          onClick={() => {
            // Applying has to come before closing, because closing can unmount the panel, and its
            // cleanup discards the draft.
            panel.current?.apply();
            onClose();
          }}
        >
          {t('apply')}
        </Button>
      </footer>
    </>
  );
}

/**
 * The target may be an icon inside a button, so its ancestors are searched as well.
 */
const isAround = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.yqt-adhoc-header, .yqt-adhoc-tabs') !== null;
/**
 * With Shift or Caps Lock the key arrives as "S", hence the lower case. Ctrl and the Meta key both
 * count.
 */
const isSave = ({ ctrlKey, metaKey, key }: KeyboardEvent): boolean => (ctrlKey || metaKey) && key.toLowerCase() === 's';

function Layers({ board }: { board: Board }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const panel = new LayerPanel(board.canvas, { branches: true });
    place.current!.append(panel.el);
    return () => panel.destroy();
  }, [board]);
  return <div ref={place} className="yqt-adhoc-board-layers" />;
}
