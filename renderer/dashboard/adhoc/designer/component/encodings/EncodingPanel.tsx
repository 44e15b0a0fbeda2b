/*
 * Draws one drop zone for each channel that the chart type can show, with its chips, a button to
 * add a field and, where there are any, its settings. The component's configuration comes from
 * outside and is never changed in place: drops, added fields and settings each build a new one and
 * hand it to onChange. The only state kept here is which zone is being aimed at.
 */
import { SettingOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet, ComponentPageConfig, ShelfField } from '../../../../../contracts/workspace';
import { classes } from '../../../../../shell/ui/classes';
import { ChoicePanel } from '../../../../../shell/ui/menu/ChoicePanel';
import {
  type Channel,
  isEncodingFieldAccepted,
  normalizeChartLabelPosition,
  setVisualEncodingSetting,
} from '../../../encodings/capabilities';
import { type AnyField, keyOf } from '../../../query/fields';
import { AddField, fieldItems } from '../AddField';
import { readDraggedFields } from '../drag';
import { PropertyLines } from '../properties/PropertyControl';
import { Chip, type ChipMenu } from '../shelves/Chip';
import { dropOnChannel, viewOf } from '../shelves/rules';
import { type EncodingDefinition, getEncodingSettingItems, getVisibleEncodingDefinitions } from './definitions';

interface EncodingPanelProps {
  config: ComponentPageConfig;
  dataSets: readonly AdHocDataSet[];
  /**
   * The key names the setting that was changed, such as "color:minColor"; changes of fields come
   * without one.
   */
  onChange(config: ComponentPageConfig, key?: string): void;
  textOf(field: ShelfField): string;
  menuOf(field: ShelfField, channel: Channel, index: number): ChipMenu;
}

/** Fields that colour the marks, size them, or are written beside them. */
export function EncodingPanel({ config, dataSets, onChange, textOf, menuOf }: EncodingPanelProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const { chartType } = config;
  const { encodings } = viewOf(config);
  const [zone, setZone] = useState<Channel>();
  const definitions = getVisibleEncodingDefinitions(chartType, t);

  const settings = (definition: EncodingDefinition) => {
    const { key } = definition;
    const own = encodings[key] as unknown as Record<string, unknown>;
    // A stored position may not suit the present chart type. The control shows the normalized one,
    // while the configuration keeps its own until a setting is changed.
    const values =
      key === 'label' ? { ...own, position: normalizeChartLabelPosition(chartType, String(own.position)) } : own;
    // Conditions see the values as shown, and an item without showWhen is always kept.
    const items = getEncodingSettingItems(chartType, key, definition, t).filter(
      ({ showWhen }) => showWhen?.(values) ?? true,
    );
    return (
      <div className="yqt-adhoc-lines">
        <PropertyLines
          items={items}
          values={values}
          onChange={(setting, value) => {
            const next = setVisualEncodingSetting(encodings, key, setting, value);
            // The query is taken through viewOf, as for reading above, and only its encodings are
            // replaced.
            onChange({ ...config, query: { ...viewOf(config), encodings: next } }, `${key}:${setting}`);
          }}
        />
      </div>
    );
  };

  const add = (channel: Channel, dropped: readonly AnyField[]) => {
    // Getting the same object back counts as no change, so a drop that alters nothing isn't
    // reported.
    const next = dropOnChannel(config, channel, dropped);
    if (next !== config) onChange(next);
  };

  // This has to stay below the hooks, which React needs to run in the same order on every render.
  if (definitions.length === 0) return null;
  return (
    <div className="yqt-adhoc-channels">
      {definitions.map((definition) => {
        // These items are not yet narrowed to the chart type; they only decide whether there is a
        // settings button. The narrowing happens in settings.
        const { key, label, items } = definition;
        const fields = encodings[key].fields;
        return (
          // biome-ignore lint/a11y/useSemanticElements: it groups what was dropped on it
          <div
            key={key}
            role="group"
            aria-label={label}
            className={classes('yqt-adhoc-channel', zone === key && 'is-aimed')}
            onDragOver={(event) => {
              // Without this the browser doesn't allow a drop here.
              event.preventDefault();
              // This matches the "copy" that writeDraggedFields allows. Chips from a shelf allow
              // only "move", so the browser doesn't drop them here.
              event.dataTransfer.dropEffect = 'copy';
              setZone(key);
            }}
            onDragLeave={({ currentTarget, relatedTarget }) => {
              // The event also comes when the pointer passes onto a chip or button within the
              // zone, and then the zone stays marked. Outside the window relatedTarget is null,
              // which clears it.
              if (!currentTarget.contains(relatedTarget as Node | null)) setZone(undefined);
            }}
            onDrop={(event) => {
              event.preventDefault();
              // A drop isn't followed by a dragleave, so the mark would otherwise stay.
              setZone(undefined);
              add(key, readDraggedFields(event));
            }}
          >
            <span>{label}</span>
            <div>
              {fields.map((field, index) => (
                <Chip key={keyOf(field)} field={field} text={textOf(field)} menu={menuOf(field, key, index)} />
              ))}
              {fields.length === 0 && <span className="yqt-adhoc-hint">{t('dropHere')}</span>}
            </div>
            <AddField
              name={label}
              items={fieldItems(
                dataSets,
                (field) => add(key, [field]),
                (field) => isEncodingFieldAccepted(chartType, key, field),
              )}
            />
            {items.length > 0 && (
              <ChoicePanel placement="right" title={label} content={() => settings(definition)}>
                <Button
                  type="text"
                  size="small"
                  icon={<SettingOutlined />}
                  aria-label={t('channelSettings', { name: label })}
                />
              </ChoicePanel>
            )}
          </div>
        );
      })}
    </div>
  );
}
