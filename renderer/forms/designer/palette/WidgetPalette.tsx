/*
 * Lists the registered widgets in titled groups and makes them one toolbar for the keyboard.
 * Groups are built from the registry and the default grouping, then given translated titles, and
 * each item becomes a `PaletteItem`.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { moveByArrows } from '../../../widgets/base/singleStop';
import { widgetDefinitions } from '../../render/registry';
import { useBuilderContext } from '../store';
import { useDesignerText } from '../texts';
import { defaultPaletteGroups } from './builtInWidgets';
import { buildPaletteGroups } from './groups';
import { PaletteItem } from './PaletteItem';

/** All widgets that can be put on a form. */
export function WidgetPalette() {
  const { t } = useTranslation('pages/formDesigner');
  const text = useDesignerText();
  const store = useBuilderContext();
  // The titles from the groups and items are passed along with the text keys. The list is built
  // again when the translation functions change.
  const groups = useMemo(
    () =>
      buildPaletteGroups(widgetDefinitions(), defaultPaletteGroups(t)).map(({ key, title, items }) => ({
        key,
        title: text(`widget_group.${key}`, title),
        items: items.map((item) => ({ ...item, title: text(`widget.${item.widget}`, item.title) })),
      })),
    [t, text],
  );
  // Tab stops at one entry only, where `place + index` is 0: the first item of the first group.
  // The second item there gives 1, as does the first of the next group; the arrow keys lead to
  // those.
  return (
    <div
      className="sb-palette"
      role="toolbar"
      aria-orientation="vertical"
      aria-label={t('element.components')}
      // A widget that is being dragged by keyboard has these keys.
      onKeyDown={(event) => store.getState().isDragging || moveByArrows(event, event.currentTarget)}
    >
      {groups.map(({ key, title, items }, place) => (
        <section key={key}>
          <h3>{title}</h3>
          <div>
            {items.map((item, index) => (
              <PaletteItem key={item.widget} item={item} isStop={place + index === 0} />
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
