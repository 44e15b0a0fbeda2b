import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { widgetDefinitions } from '../../render/registry';
import { useDesignerText } from '../texts';
import { defaultPaletteGroups } from './builtInWidgets';
import { buildPaletteGroups } from './groups';
import { PaletteItem } from './PaletteItem';

/** All widgets that can be put on a form. */
export function WidgetPalette() {
  const { t } = useTranslation('pages/formDesigner');
  const text = useDesignerText();
  const groups = useMemo(
    () =>
      [...defaultPaletteGroups(t), ...buildPaletteGroups(widgetDefinitions())].map(({ key, title, items }) => ({
        key,
        title: text(`widget_group.${key}`, title),
        items: items.map((item) => ({ ...item, title: text(`widget.${item.widget}`, item.title) })),
      })),
    [t, text],
  );
  return (
    <div className="sb-palette">
      {groups.map(({ key, title, items }) => (
        <section key={key}>
          <h3>{title}</h3>
          <div>
            {items.map((item) => (
              <PaletteItem key={item.widget} item={item} />
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
