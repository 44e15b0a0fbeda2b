/*
 * Edits the models of a provider as a list with the fields of one chosen row beside it. The rows
 * belong to the parent: each addition, removal or edit builds a new list and passes it to
 * onChange, and the parent has to hand it back as rows. Only the key of the chosen row is kept
 * here. An edit goes from a field to ModelFields' onChange, then through updateModelField, which
 * also adjusts the other rows, for instance when the default moves.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { AutoComplete, Button, Input, Select, Switch, Tooltip } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LLMModel } from '../../../services/agent/models';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { Labelled } from '../../parts/Labelled';
import {
  API_PROTOCOLS,
  getModelVisionSupport,
  INHERIT,
  knownModelNames,
  LIFECYCLES,
  MODEL_TYPES,
  type ModelRow,
  newRow,
  updateModelField,
} from '../modelRows';
import { choicesOf, lifecycleText, modelTypeText, protocolText } from './texts';
import '../../../shell/ui/plainButtons.css';
import './models.css';

interface ModelRowsProps {
  /**
   * Rows are compared by identity when one is removed or marked as current, so the list must hold
   * each object once.
   */
  rows: readonly ModelRow[];
  /**
   * Decides which names are suggested and what is known of a model's sight. Without it, the
   * openai_compatible list is used.
   */
  providerType?: string;
  /** Shows where a name is missing: somebody wanted to save. */
  marksUnnamed: boolean;
  /**
   * Gets the whole new list, never a single row.
   */
  onChange(rows: ModelRow[]): void;
  /** A button beside the heading. */
  extra?: ReactNode;
}

/** The models of a provider: a list, and the chosen one in full. */
export function ModelRows({ rows, providerType, marksUnnamed, onChange, extra }: ModelRowsProps) {
  const { t } = useTranslation('pages/aiModuleManage');
  // The key is remembered rather than the index, so the choice stays on its row when one above it
  // is removed.
  const [chosenKey, setChosenKey] = useState<string>();
  // Nothing chosen yet, or a chosen row that was removed, gives -1, which becomes 0: the first row
  // is shown then. With rows a, b and c and b removed while chosen, a comes up.
  const index = Math.max(
    0,
    rows.findIndex(({ _key }) => _key === chosenKey),
  );
  // Undefined only when the list is empty; the note about missing models stands in for the fields
  // then.
  const row = rows[index];
  return (
    <section className="yqt-admin-rows yqt-plain-buttons">
      <header>
        <h3>{t('moxingliebiao')}</h3>
        {extra}
        <Button
          size="small"
          icon={<PlusOutlined />}
          onClick={() => {
            // The first model of a provider starts as the default, so a list with one model has
            // one.
            const added = newRow(!rows.length);
            // Chooses the new row at once. Its key is found as soon as the parent passes the
            // longer list back.
            setChosenKey(added._key);
            onChange([...rows, added]);
          }}
        >
          {t('addModel')}
        </Button>
      </header>
      <div>
        <ul>
          {rows.map((model) => (
            <li key={model._key}>
              <button
                type="button"
                aria-current={model === row || undefined}
                onClick={() => setChosenKey(model._key)}
                title={model.model_name}
              >
                <span>{model.model_name || t('unnamed')}</span>
                <small>
                  {modelTypeText(model.model_type, t)}
                  {model.is_default && ' ★'}
                </small>
              </button>
              <Button
                type="text"
                size="small"
                icon={<DeleteOutlined />}
                aria-label={t('removeModel', { name: model.model_name })}
                onClick={() => onChange(rows.filter((one) => one !== model))}
              />
            </li>
          ))}
        </ul>
        {row ? (
          <ModelFields
            key={row._key}
            row={row}
            providerType={providerType}
            marksUnnamed={marksUnnamed}
            onChange={(...change) => onChange(updateModelField(rows, index, change as never, providerType))}
          />
        ) : (
          <p className="yqt-admin-note">{t('wumoxing')}</p>
        )}
      </div>
    </section>
  );
}

interface ModelFieldsProps {
  row: ModelRow;
  providerType?: string;
  marksUnnamed: boolean;
  /**
   * Ties the value to the field's type for each caller. ModelRows collects both arguments into the
   * pair that updateModelField takes; the cast there is needed because the link between the two is
   * lost in the rest parameter.
   */
  onChange<Field extends keyof LLMModel>(field: Field, value: LLMModel[Field]): void;
}

/**
 * An emptied price is passed on as 0, unlike the context size and the threshold, whose values are
 * passed on as they come. The unit shown is the row's own currency.
 */
const PRICES = ['input_price', 'output_price', 'cached_price'] as const;
/**
 * For a model that doesn't chat, only is_default and is_active are shown. The other two are
 * switched off by updateModelField when the type changes, so hiding them leaves no setting on
 * unseen.
 */
const SWITCHES = ['is_default', 'is_planner_default', 'thinking_enabled', 'is_active'] as const;

/**
 * Keeps no state of its own: the inputs show the row as it is. The parent gives it the row's key,
 * so choosing another model mounts fresh inputs and nothing half typed carries over.
 */
function ModelFields({ row, providerType, marksUnnamed, onChange }: ModelFieldsProps) {
  const { t } = useTranslation('pages/aiModuleManage');
  // An empty type counts as chat, as it does in modelRows, so the form shows the fields that the
  // rules there apply to.
  const isChat = (row.model_type || 'chat') === 'chat';
  // Worked out on each render from the type and the name, so it follows while a name is typed.
  // Only 'no' locks the switch for pictures; with 'yes' or 'unknown' the user can still set it.
  const support = getModelVisionSupport(providerType, row.model_type, row.model_name);
  // Explains the locked switch. The tooltip sits on a span around it, because a disabled control
  // may not pass on the pointer events that open a tooltip.
  const visionHint = t(support === 'no' ? 'noVision' : 'visionHint');
  return (
    <div>
      <div className="yqt-admin-columns">
        <Labelled label={t('model.name')} isRequired>
          <AutoComplete
            value={row.model_name}
            status={marksUnnamed && !row.model_name.trim() ? 'error' : undefined}
            options={knownModelNames(providerType, row.model_type).map((value) => ({ value }))}
            onChange={(name) => onChange('model_name', name ?? '')}
          />
        </Labelled>
        <Labelled label={t('model.displayName')}>
          <Input value={row.display_name} onChange={({ target }) => onChange('display_name', target.value)} />
        </Labelled>
        <Labelled label={t('model.type')}>
          <Select
            value={row.model_type}
            options={choicesOf(MODEL_TYPES, row.model_type, modelTypeText, t)}
            onChange={(type) => onChange('model_type', type)}
          />
        </Labelled>
        <Labelled label={t('model.lifecycle')}>
          <Select
            value={row.lifecycle}
            options={choicesOf(LIFECYCLES, row.lifecycle, lifecycleText, t)}
            onChange={(lifecycle) => onChange('lifecycle', lifecycle)}
          />
        </Labelled>
        {isChat && (
          <>
            <Labelled label={t('fields.protocol')}>
              <Select
                value={row.api_protocol}
                options={choicesOf([INHERIT, ...API_PROTOCOLS], row.api_protocol, protocolText, t)}
                onChange={(protocol) => onChange('api_protocol', protocol)}
              />
            </Labelled>
            <Labelled label={t('model.contextSize')}>
              <NumberInput
                tellsUnread
                min={1}
                precision={0}
                step={1000}
                value={row.context_size}
                suffix="token"
                onChange={(size) => onChange('context_size', size)}
              />
            </Labelled>
            <Labelled label={t('model.summaryThreshold')}>
              <NumberInput
                tellsUnread
                min={1}
                max={100}
                precision={0}
                value={row.summary_threshold}
                suffix="%"
                onChange={(share) => onChange('summary_threshold', share)}
              />
            </Labelled>
          </>
        )}
        {PRICES.map((price) => (
          <Labelled key={price} label={t(`model.${price}`)}>
            <NumberInput
              tellsUnread
              min={0}
              value={row[price]}
              suffix={row.currency}
              onChange={(value) => onChange(price, value ?? 0)}
            />
          </Labelled>
        ))}
      </div>
      <div className="yqt-admin-switches">
        {SWITCHES.filter((name) => isChat || name === 'is_default' || name === 'is_active').map((name) => (
          <Labelled key={name} isInline label={t(`model.${name}`)}>
            <Switch size="small" checked={Boolean(row[name])} onChange={(isOn) => onChange(name, isOn)} />
          </Labelled>
        ))}
        {isChat && (
          <Tooltip title={visionHint}>
            <span>
              <Labelled isInline label={t('model.vision')}>
                <Switch
                  size="small"
                  checked={Boolean(row.supports_vision)}
                  disabled={support === 'no'}
                  onChange={(isOn) => onChange('supports_vision', isOn)}
                />
              </Labelled>
            </span>
          </Tooltip>
        )}
      </div>
    </div>
  );
}
