/*
 * Edits a step that derives a hierarchy either from one column of codes or from a node column and
 * a parent column. The relation settings come first; the build button then tries them on the
 * current rows and sets relationBuilt if no error comes back. Changing a relation setting clears
 * that flag, while level names and result fields leave it alone. The levels listed under the
 * button are computed from the same rows and carry the inputs for their names.
 */
import { ApartmentOutlined } from '@ant-design/icons';
import { Button, Input, Segmented } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { getSelfLoopRelationPreview } from '../../../kernel/processing/pipeline';
import { keysIn } from '../../../kernel/processing/records';
import { selfLoop, switchMode } from '../../../kernel/processing/selfLoop';
import type { TextIn } from '../../../locales/texts';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { Setting } from '../../parts/Setting';
import type { NodePanelProps } from '../FineNodeEditor';
import { useProblemText } from '../problemText';
import './panels.css';

const MODES = ['one_column', 'two_column'] as const;
type Member = TextIn<'pages/dataApplication', 'processingLoop'>;
/**
 * Limits the list items per level: of 120 values 50 are listed, followed by a line that gives the
 * full count of 120.
 */
const MOST_VALUES = 50;

/** Tells where the hierarchy stands, shows its levels, and names them. */
export function SelfLoopPanel({ node, rows, fields, isSample, onChange }: NodePanelProps) {
  const { t } = useTranslation('pages/dataApplication');
  const message = useMessage();
  const textOf = useProblemText();
  const { config } = node;
  // A missing or unknown mode counts as one_column, so the panel has a valid mode to show.
  const mode = config.mode === 'two_column' ? 'two_column' : 'one_column';
  const change = (part: object) => onChange({ ...config, ...part });
  /** Another relation has to be built again. */
  const relate = (part: object) => change({ ...part, relationBuilt: false });
  // Looks a key up among the fields that reach this step; a switch of mode applies the same test
  // to codes, relation and result.
  const isOffered = (key: unknown) => fields.some(({ o_name }) => o_name === key);
  // Depends on config instead of node, so a change of the node's status alone does not compute the
  // levels again.
  const levels = useMemo(
    () => getSelfLoopRelationPreview(rows, fields, node, isSample),
    [rows, fields, config, isSample],
  );
  const names = keysIn(config.levelNames);

  function build(): void {
    const field = mode === 'two_column' ? config.nodeField : config.levelIdField;
    // Tries the relation by itself: the node or code field is the sole result field and the level
    // names are empty, so the user's own choices for these play no part. With no field chosen,
    // filter(Boolean) leaves an empty list instead of [undefined].
    const alone = { ...config, resultFields: [field].filter(Boolean), levelNames: [], relationBuilt: true };
    const found = selfLoop.check(alone, fields);
    // The trial run takes place only if the check finds nothing, and just its diagnostics are
    // used, not its rows.
    const [problem] = found.length ? found : selfLoop.run(rows, fields, alone, isSample).diagnostics;
    // An error is shown and the flag stays as it was. Otherwise the flag goes into the real
    // config, not into the trial one, so level names and result fields survive.
    if (problem?.level === 'error') message.error(textOf(problem));
    else change({ relationBuilt: true });
  }

  // The multiple select serves resultFields, which does not alter the relation and so goes through
  // change; the single ones go through relate and make the build button usable again.
  const fieldSetting = (member: Member, isMultiple = false) => (
    <Setting label={t(`processingLoop.${member}`)}>
      {(id) => (
        <FieldSelect
          id={id}
          mode={isMultiple ? 'multiple' : undefined}
          fields={fields}
          value={config[member] as string}
          onChange={(value) => (isMultiple ? change : relate)({ [member]: value })}
        />
      )}
    </Setting>
  );
  // Number() turns a missing setting into NaN, which like 0 becomes null and shows an empty input.
  // Clearing the input stores undefined, so null never enters the config.
  const numberSetting = (member: Member) => (
    <Setting label={t(`processingLoop.${member}`)}>
      {(id) => (
        <NumberInput
          id={id}
          min={1}
          precision={0}
          value={Number(config[member]) || null}
          onChange={(value) => relate({ [member]: value ?? undefined })}
        />
      )}
    </Setting>
  );
  return (
    <>
      <Setting label={t('processingLoop.mode')}>
        <Segmented<(typeof MODES)[number]>
          value={mode}
          options={MODES.map((value) => ({ value, label: t(`processingLoopModes.${value}`) }))}
          onChange={(next) =>
            onChange(switchMode(config, next, { code: isOffered, relation: isOffered, result: isOffered }))
          }
        />
      </Setting>
      {mode === 'one_column' ? (
        <>
          {fieldSetting('levelIdField')}
          {numberSetting('divideLength')}
        </>
      ) : (
        <>
          {fieldSetting('nodeField')}
          {fieldSetting('parentField')}
          {numberSetting('maxDepth')}
        </>
      )}
      <Setting label={t('processingLoop.levels')}>
        <div>
          <Button icon={<ApartmentOutlined />} disabled={Boolean(config.relationBuilt)} onClick={build}>
            {t('processingLoop.build')}
          </Button>
        </div>
        {levels.length > 0 && (
          <div className="yqt-processing-levels">
            {levels.map(({ key, level, values }) => (
              <section key={key}>
                <Input
                  aria-label={t('processingLoop.levelName', { level })}
                  placeholder={t('processingLoop.levelName', { level })}
                  value={names[level - 1]}
                  onChange={({ target }) => {
                    // Pads the names to one per level, since with() throws for an index beyond the
                    // array. Given three levels and the names ['A'], this yields ['A', '', ''],
                    // and naming level 3 replaces index 2.
                    const next = levels.map((_level, place) => names[place] ?? '');
                    change({ levelNames: next.with(level - 1, target.value) });
                  }}
                />
                <ul>
                  {values.slice(0, MOST_VALUES).map((value) => (
                    <li key={value}>{value}</li>
                  ))}
                  {values.length > MOST_VALUES && <li>{t('processingLoop.more', { count: values.length })}</li>}
                </ul>
              </section>
            ))}
          </div>
        )}
      </Setting>
      {fieldSetting('resultFields', true)}
    </>
  );
}
