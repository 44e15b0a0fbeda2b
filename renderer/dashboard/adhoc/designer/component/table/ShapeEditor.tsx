/*
 * Edits the rules that put signs into table cells, and writes each change straight into the
 * configuration without a step for saving. `ShapeEditor` keeps the list in its state, passes it to
 * the shared `Rules`, and sends every new list through `persist`. `ShapePicker` and the colour
 * picker only report changes of a single rule, and `TableShapeIcon` draws the sign both in the
 * picker's button and among its options.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ComponentPageConfig } from '../../../../../contracts/workspace';
import type { TextIn } from '../../../../../locales/texts';
import { classes } from '../../../../../shell/ui/classes';
import { ColourPicker } from '../../../../../shell/ui/form/ColourPicker';
import { ChoicePanel } from '../../../../../shell/ui/menu/ChoicePanel';
import { TABLE_SHAPE_OPTIONS } from '../../../../table';
import { keyOf } from '../../../query/fields';
import { Rules } from './RuleDialogs';
import {
  normalizeTableShapeRule,
  openShapes,
  persistTableShapeRules,
  type Scope,
  type TableRule,
  tableFields,
} from './rules';

interface ShapeEditorProps {
  config: ComponentPageConfig;
  scope: Scope;
  /**
   * The key names the scope that was edited, such as `shapes:all`, or `shapes:0` for the first
   * measure.
   */
  onChange(config: ComponentPageConfig, key: string): void;
}

/** Signs beside the values. What is chosen shows in the table at once. */
export function ShapeEditor({ config, scope, onChange }: ShapeEditorProps) {
  // Read from the configuration once, on mounting. After that this state leads, and a changed
  // `config` doesn't reset it.
  const [rules, setRules] = useState(() => openShapes(config, scope));
  const fields = tableFields(config);
  // A rule counts as moved only if the same id stands at the same place with another field.
  // Removing the first of two rules shifts the second to place 0, where the ids differ, so the
  // field of the signs isn't touched.
  const persist = (next: TableRule[]) => {
    // Rules on another field make it the one that signs look at.
    const moved = next.find((rule, place) => rules[place]?.id === rule.id && rules[place].fieldKey !== rule.fieldKey);
    setRules(next);
    onChange(persistTableShapeRules(config, scope, next, moved?.fieldKey), `shapes:${scope}`);
  };
  return (
    <div className="yqt-adhoc-shapes">
      <Rules
        {...{ rules, fields }}
        onChange={persist}
        createNext={() => {
          // A new rule takes over the field and shape of the last one. With no rules it starts on
          // the first field, which therefore has to exist.
          const last = rules.at(-1);
          const field = fields.find((own) => keyOf(own) === last?.fieldKey) ?? fields[0]!;
          return normalizeTableShapeRule(field, {}, last?.shape);
        }}
        extra={(rule, change) => (
          <>
            <ColourPicker
              size="small"
              value={rule.color}
              onChangeComplete={(colour) => change({ color: colour.toHexString() })}
            />
            <ShapePicker rule={rule} onChange={(shape) => change({ shape })} />
          </>
        )}
      />
    </div>
  );
}

type Shape = TextIn<'pages/adHocDesigner', 'table.shapes'>;

function ShapePicker({ rule, onChange }: { rule: TableRule; onChange(shape: string): void }) {
  const { t } = useTranslation('pages/adHocDesigner');
  // `ChoicePanel` passes in the function that closes it, so that a choice can shut the panel.
  const options = (close: () => void) => (
    <div className="yqt-adhoc-shape-options">
      {TABLE_SHAPE_OPTIONS.map(({ value }) => (
        <button
          key={value}
          type="button"
          aria-label={t(`table.shapes.${value as Shape}`)}
          title={t(`table.shapes.${value as Shape}`)}
          aria-pressed={value === rule.shape}
          className={classes(value === rule.shape && 'is-chosen')}
          onClick={() => {
            close();
            onChange(value);
          }}
        >
          <TableShapeIcon value={value} />
        </button>
      ))}
    </div>
  );
  return (
    <ChoicePanel content={options}>
      <button type="button" className="yqt-adhoc-shape" aria-label={t('table.shape')}>
        <TableShapeIcon value={rule.shape} color={rule.color} />
      </button>
    </ChoicePanel>
  );
}

/** The sign of a rule, as cells show it; a line where there is none. */
export function TableShapeIcon({ value = 'none', color }: { value?: string; color?: string }) {
  // A missing value counts as `none`, and an unknown one falls back to the first option. An empty
  // colour, like a missing one, gives way to the option's own.
  const option = TABLE_SHAPE_OPTIONS.find((own) => own.value === value) ?? TABLE_SHAPE_OPTIONS[0]!;
  return (
    <span aria-hidden style={{ color: color || option.color }}>
      {option.symbol || '−'}
    </span>
  );
}
