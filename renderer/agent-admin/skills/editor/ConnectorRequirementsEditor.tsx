import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Form, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { orNone } from '../../parts/orNone';
import { MCP_SERVER } from '../requirements';

type Entry = Record<string, unknown>;

const first = (...values: unknown[]) => String(values.find(Boolean) ?? '');
const withValue = ({ value }: { value: string }) => value !== '';

export const connectorTypeOptions = (types: readonly Entry[]) =>
  types
    .map((type) => {
      const value = first(type.type, type.value, type.connector_type);
      return { value, label: first(type.name, type.display_name, type.label, value) };
    })
    .filter(withValue);

/** A tool server is known by its slug, or else by its name. */
export const mcpOptions = (servers: readonly Entry[]) =>
  servers
    .map(({ name, slug }) => ({ value: first(slug, name), label: slug ? `${name} (${slug})` : first(name) }))
    .filter(withValue);

/** The connectors that a skill brings along, in the form's list "connector_requirements". */
export function ConnectorRequirementsEditor({ disabled }: { disabled?: boolean }) {
  const { t } = useTranslation('pages/skills');
  const { value } = useLoaded('connectors', () =>
    Promise.all([orNone(agentApi.getAvailableConnectorBackends()), orNone(agentApi.getAvailableConnectors())]),
  );
  const [types, servers] = useMemo(() => {
    const [backends, connectors] = value ?? [[], []];
    return [
      connectorTypeOptions(backends as Entry[]),
      mcpOptions(connectors.filter((connector) => connector.connector_type === MCP_SERVER)),
    ];
  }, [value]);
  return (
    <Form.Item label={t('requirements.title')} extra={t('requirements.hint')}>
      <Form.List name="connector_requirements">
        {(rows, { add, remove }) => (
          <>
            {rows.map(({ key, name }) => (
              <div key={key} className="yqt-skill-row">
                <Form.Item
                  name={[name, 'connector_type']}
                  rules={[{ required: true, message: t('requirements.typeRequired') }]}
                >
                  <Select
                    showSearch={{ optionFilterProp: 'label' }}
                    placeholder={t('requirements.type')}
                    options={types}
                  />
                </Form.Item>
                <Form.Item noStyle dependencies={[['connector_requirements', name, 'connector_type']]}>
                  {({ getFieldValue }) =>
                    getFieldValue(['connector_requirements', name, 'connector_type']) === MCP_SERVER && (
                      <Form.Item name={[name, 'instance_ref']}>
                        <Select
                          allowClear
                          showSearch={{ optionFilterProp: 'label' }}
                          placeholder={t('requirements.server')}
                          options={servers}
                        />
                      </Form.Item>
                    )
                  }
                </Form.Item>
                {!disabled && (
                  <Button
                    type="text"
                    icon={<DeleteOutlined />}
                    aria-label={t('removeRow')}
                    onClick={() => remove(name)}
                  />
                )}
              </div>
            ))}
            {!disabled && (
              <Button type="dashed" icon={<PlusOutlined />} onClick={() => add({})}>
                {t('requirements.add')}
              </Button>
            )}
          </>
        )}
      </Form.List>
    </Form.Item>
  );
}
