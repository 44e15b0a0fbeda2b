/*
 * Shows colour, bars and signs for a scope, which is either `all` or the place of one measure, and
 * passes what is changed to the owner of the configuration. `TableAttributes` draws the same
 * `Attributes` block for each scope and holds the one dialog that can be open. Switches, drops and
 * shape rules go out through `onChange` at once, while the two dialogs hand back a draft that is
 * saved through `onLatest`. `Target` takes the dropped fields for colour and signs; bars have a
 * switch instead.
 */
import { CaretDownOutlined, CaretRightOutlined, EditOutlined } from '@ant-design/icons';
import { Button, Switch } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ComponentPageConfig } from '../../../../../contracts/workspace';
import { feedback } from '../../../../../shell/core/feedback';
import { classes } from '../../../../../shell/ui/classes';
import { ChoicePanel } from '../../../../../shell/ui/menu/ChoicePanel';
import { keyOf, nameOf } from '../../../query/fields';
import { readDraggedFields } from '../drag';
import { Chip } from '../shelves/Chip';
import { ColourDialog, ProgressDialog } from './RuleDialogs';
import {
  type AttributeKey,
  type ColourEditor,
  dropOnAttribute,
  getTableAttributeField,
  numericPlaces,
  openColour,
  openProgress,
  type ProgressEditor,
  placesOf,
  type Scope,
  saveColour,
  saveProgress,
  switchProgress,
  tableMeasures,
  updateTableAttribute,
} from './rules';
import { ShapeEditor } from './ShapeEditor';

interface TableAttributesProps {
  config: ComponentPageConfig;
  onChange(config: ComponentPageConfig, key?: string): void;
  /** Changes the component as it is by then: a dialog may have been open for long. */
  onLatest(change: (config: ComponentPageConfig) => ComponentPageConfig): void;
}

/**
 * The single key tells which dialog is open and narrows the type through `in`, so both can't be
 * open together.
 */
type Opened = { colour: ColourEditor } | { progress: ProgressEditor };

/** What marks the cells of a table: for all its values, and for each of them. */
export function TableAttributes({ config, onChange, onLatest }: TableAttributesProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  // Keys of the unfolded measures. Being keys and not places, they stay with their measure when
  // the order changes.
  const [expanded, setExpanded] = useState<readonly string[]>([]);
  const [opened, setOpened] = useState<Opened>();
  const measures = tableMeasures(config);
  // Stands below the hooks, since React needs the same hook calls in each render. Past this line
  // there is at least one measure, which `ProgressDialog` relies on for new rules.
  if (measures.length === 0) return null;
  // Unmounts the dialog and its draft with it, so the next opening starts from a newly made
  // editor.
  const close = () => setOpened(undefined);

  // A number as scope is a place in `measures` of this very configuration, and names another
  // measure once the order has changed.
  const actions = (scope: Scope) => <Attributes {...{ config, scope, onChange }} onOpen={setOpened} />;
  return (
    <section className="yqt-adhoc-table" aria-label={t('table.title')}>
      <h3>{t('table.all')}</h3>
      {actions('all')}
      {measures.map((measure, place) => {
        // Measures without a key use their place, so that the fold and the React key still have
        // something to go by.
        const key = keyOf(measure) || String(place);
        const isOpen = expanded.includes(key);
        return (
          <div key={key}>
            <button
              type="button"
              className="yqt-adhoc-fold"
              aria-expanded={isOpen}
              onClick={() => setExpanded(isOpen ? expanded.filter((own) => own !== key) : [...expanded, key])}
            >
              {isOpen ? <CaretDownOutlined /> : <CaretRightOutlined />}
              {nameOf(measure)}
            </button>
            {isOpen && actions(place)}
          </div>
        );
      })}
      {opened && 'colour' in opened && (
        <ColourDialog
          opened={opened.colour}
          onClose={close}
          onSave={(editor) => {
            // Starts from `latest`, not from the `config` of this render, which would undo what
            // changed while the dialog was open.
            onLatest((latest) => saveColour(latest, editor));
            close();
          }}
        />
      )}
      {opened && 'progress' in opened && (
        <ProgressDialog
          opened={opened.progress}
          fields={measures}
          onClose={close}
          onSave={(editor) => {
            onLatest((latest) => saveProgress(latest, editor));
            close();
          }}
        />
      )}
    </section>
  );
}

interface AttributesProps extends Pick<TableAttributesProps, 'config' | 'onChange'> {
  scope: Scope;
  onOpen(opened: Opened): void;
}

/**
 * The controls of one scope. What they show is worked out from `config` in each render, so a
 * change appears only when the owner passes the new configuration down.
 */
function Attributes({ config, scope, onChange, onOpen }: AttributesProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const places = placesOf(config, scope);
  const numeric = numericPlaces(config, places);
  const measures = tableMeasures(config);
  // The switch is on only if all numeric measures of the scope have bars: with bars on one of two
  // it shows off, and switching it on asks for the whole scope. The length is tested because
  // `every` is true for an empty list; without numeric measures the switch is off and disabled.
  const hasBars = numeric.length > 0 && numeric.every((place) => measures[place]?.processbar?.open === true);
  // The edit button stays usable where the switch is disabled, and a warning tells why no dialog
  // comes up.
  const editProgress = () => {
    const progress = openProgress(config, scope);
    if (progress) onOpen({ progress });
    else feedback?.message.warning(t('table.onlyNumbers'));
  };
  return (
    <div className="yqt-adhoc-attributes">
      <div>
        <span>{t('table.colour')}</span>
        <Target {...{ config, scope, onChange }} attribute="colorField" label={t('table.colour')} />
        <Button
          type="text"
          size="small"
          icon={<EditOutlined />}
          aria-label={t('table.editColour')}
          onClick={() => {
            // Where there is nothing to colour, no dialog opens.
            const colour = openColour(config, scope);
            if (colour) onOpen({ colour });
          }}
        />
      </div>
      <div>
        <span>{t('table.progress')}</span>
        <Switch
          size="small"
          aria-label={t('table.progress')}
          checked={hasBars}
          disabled={numeric.length === 0}
          onChange={(isOn) => onChange(switchProgress(config, scope, isOn))}
        />
        <Button
          type="text"
          size="small"
          icon={<EditOutlined />}
          aria-label={t('table.editProgress')}
          onClick={editProgress}
        />
      </div>
      <div>
        <span>{t('table.shape')}</span>
        <Target {...{ config, scope, onChange }} attribute="shapeField" label={t('table.shape')} />
        <ChoicePanel
          placement="right"
          styles={{ root: { width: 520 } }}
          title={t('table.shape')}
          content={() => <ShapeEditor {...{ config, scope, onChange }} />}
        >
          <Button type="text" size="small" icon={<EditOutlined />} aria-label={t('table.editShape')} />
        </ChoicePanel>
      </div>
    </div>
  );
}

interface TargetProps extends Omit<AttributesProps, 'onOpen'> {
  attribute: AttributeKey;
  label: string;
}

/** The field of the table that an attribute looks at. */
function Target({ config, scope, attribute, label, onChange }: TargetProps) {
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  // Only for the highlight while something hovers; both leaving and dropping reset it.
  const [isAimed, setAimed] = useState(false);
  const field = getTableAttributeField(config, scope, attribute);
  // Writes `null` as the field. The menu entry and the remove action of the chip share it.
  const clear = () => onChange(updateTableAttribute(config, scope, attribute, null));
  return (
    // biome-ignore lint/a11y/useSemanticElements: it groups what was dropped on it
    <div
      role="group"
      aria-label={label}
      className={classes('yqt-adhoc-drop', isAimed && 'is-aimed')}
      onDragOver={(event) => {
        // An element takes drops only if its dragover is cancelled.
        event.preventDefault();
        event.dataTransfer.dropEffect = 'copy';
        setAimed(true);
      }}
      onDragLeave={() => setAimed(false)}
      onDrop={(event) => {
        event.preventDefault();
        setAimed(false);
        const dropped = readDraggedFields(event);
        // A drag that carries no fields ends without a message. The warning below is for fields
        // that `dropOnAttribute` turned down.
        if (dropped.length === 0) return;
        const next = dropOnAttribute(config, scope, attribute, dropped);
        if (next) onChange(next);
        else feedback?.message.warning(t('table.notOfTable'));
      }}
    >
      {field ? (
        <Chip
          field={field}
          text={nameOf(field)}
          menu={{
            items: [{ key: 'remove', label: t('common:shanchu'), danger: true, onClick: clear }],
            onRemove: clear,
          }}
        />
      ) : (
        <span className="yqt-adhoc-hint">{t('table.dropOne')}</span>
      )}
    </div>
  );
}
