/*
 * Shows one provider's settings and models in a panel beside the list. Test and delete are handed
 * up to the caller through props, while a model's probe is run here against the API and its
 * outcome shown as a message. Each button is drawn only if the user holds the matching permission.
 * The panel keeps no copy of the provider, so what it shows changes when the caller passes a new
 * one.
 */
import { ThunderboltOutlined } from '@ant-design/icons';
import { Button, Descriptions, Tag, Tooltip } from 'antd';
import { useTranslation } from 'react-i18next';
import type { LLMModel, LLMProvider } from '../../../services/agent/models';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { useTold } from '../../parts/useTold';
import { accessModeText, lifecycleText, modelTypeText, protocolText, providerTypeText } from './texts';
import './models.css';

const { f_ai_llm_test, f_ai_llm_delete } = PERMISSIONS.m_ai_llm;
/**
 * A type not listed here gives undefined, and the tag then takes its colour from is_default
 * instead.
 */
const TYPE_COLOURS: Record<string, string | undefined> = { asr: 'orange', embedding: 'blue' };
const LIFECYCLE_TONES: Record<string, string | undefined> = {
  active: 'success',
  preview: 'info',
  deprecated: 'warning',
  retired: 'error',
};

interface ProviderDetailProps {
  provider: LLMProvider;
  /**
   * The result is ignored here: the button discards it with void, so the caller must deal with its
   * own failures.
   */
  onTest(provider: LLMProvider): unknown;
  onDelete(provider: LLMProvider): void;
}

/** A provider with its models, beside the list. */
export function ProviderDetail({ provider, onTest, onDelete }: ProviderDetailProps) {
  const { t } = useTranslation(['pages/aiModuleManage', 'common']);
  const { hasFeature } = useFeaturePermission();
  // A provider without models counts as having none, which brings up the note in place of list
  // items.
  const { models = [] } = provider;
  return (
    <aside aria-label={provider.name}>
      <Descriptions
        title={provider.name}
        column={1}
        size="small"
        extra={
          <>
            {hasFeature(f_ai_llm_test) && (
              <Button type="link" size="small" onClick={() => void onTest(provider)}>
                {t('test')}
              </Button>
            )}
            {hasFeature(f_ai_llm_delete) && (
              <Button type="text" size="small" danger onClick={() => onDelete(provider)}>
                {t('common:shanchu')}
              </Button>
            )}
          </>
        }
        items={[
          { key: 'type', label: t('columns.type'), children: providerTypeText(provider.provider_type, t) },
          { key: 'address', label: t('columns.address'), children: provider.base_url || '-' },
          { key: 'key', label: 'API Key', children: t(provider.has_api_key ? 'keyStored' : 'noKey') },
          { key: 'access', label: t('fields.accessMode'), children: accessModeText(provider.access_mode, t) || '-' },
          {
            key: 'protocol',
            label: t('fields.protocol'),
            children: protocolText(provider.default_api_protocol, t) || '-',
          },
        ]}
      />
      <h3>{t('moxingliebiao')}</h3>
      {!models.length && <p className="yqt-admin-note">{t('wumoxing')}</p>}
      <ul className="yqt-admin-models">
        {models.map((model, place) => (
          <li key={model.id ?? place}>
            <Model model={model} />
          </li>
        ))}
      </ul>
    </aside>
  );
}

/**
 * One model's tag, with its lifecycle when that is something other than active, and a button to
 * probe it. The state of the probe belongs to this row, so probing one model leaves the buttons of
 * the others usable.
 */
function Model({ model }: { model: LLMModel }) {
  const { t } = useTranslation('pages/aiModuleManage');
  const message = useMessage();
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  const [probing, run] = useSingleRuns();
  // A model without a type is taken as chat: it gets no type in brackets and can be probed. An
  // embedding model, by contrast, shows its type after the name and has no probe button.
  const { id, model_name, model_type = 'chat', is_default, lifecycle } = model;
  const isChat = model_type === 'chat';
  const probe = () =>
    told(async () => {
      // The button is hidden for a model without an id, but the check is still needed here to
      // narrow the type for the call.
      if (id === undefined) return;
      // A probe can be answered and still have failed: ok tells which, and the server's own words
      // win over our text when there are any. A call that rejects never gets this far and is left
      // to told.
      const { ok, message: answer } = await quietAgentApi.probeLLMModel(id);
      if (ok) message.success(answer || t('probePassed', { name: model_name }));
      else message.error(answer || t('probeFailed', { name: model_name }));
    });
  return (
    <>
      <Tag
        color={TYPE_COLOURS[model_type] ?? (is_default ? 'processing' : undefined)}
        variant={is_default ? 'outlined' : 'filled'}
      >
        {model_name}
        {!isChat && ` (${modelTypeText(model_type, t)})`}
        {is_default && ' ★'}
      </Tag>
      {lifecycle && lifecycle !== 'active' && (
        <StatusTag type={LIFECYCLE_TONES[lifecycle]}>{lifecycleText(lifecycle, t)}</StatusTag>
      )}
      {isChat && id !== undefined && hasFeature(f_ai_llm_test) && (
        <Tooltip title={t('probe')}>
          <Button
            type="text"
            size="small"
            icon={<ThunderboltOutlined />}
            aria-label={`${t('probe')}: ${model_name}`}
            loading={probing.size > 0}
            onClick={() => void run('', probe)}
          />
        </Tooltip>
      )}
    </>
  );
}
