/*
 * Edits rows of connector requirements, with a type in each and, for the type `MCP_SERVER` alone,
 * a server as well. Types and servers are read together once and turned into options, while the
 * rows themselves live in the surrounding form. The server field depends on the type of its own
 * row, so it comes and goes as that type changes.
 */
import { Form, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { orNone } from '../../parts/orNone';
import { MCP_SERVER } from '../requirements';
import { SkillRows } from './SkillRows';

type Entry = Record<string, unknown>;

/**
 * The first value that isn't empty, as text: first(undefined, '', 'a') gives 'a', and nothing at
 * all gives ''.
 */
const first = (...values: unknown[]) => String(values.find(Boolean) ?? '');
/**
 * An option without a value couldn't be told from others like it, so it is left out.
 */
const withValue = ({ value }: { value: string }) => value !== '';

export const connectorTypeOptions = (types: readonly Entry[]) =>
  types
    .map((type) => {
      // The records may carry their type under any of three names, and the earlier one wins. A
      // type with no name of its own is labelled with its value.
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
  // `orNone` stands around each request, because Promise.all would otherwise reject both lists
  // when one fails.
  const { value } = useLoaded('connectors', () =>
    Promise.all([orNone(agentApi.getAvailableConnectorBackends()), orNone(agentApi.getAvailableConnectors())]),
  );
  const [types, servers] = useMemo(() => {
    // Until the answer is there, both selects have empty lists.
    const [backends, connectors] = value ?? [[], []];
    return [
      connectorTypeOptions(backends as Entry[]),
      mcpOptions(connectors.filter((connector) => connector.connector_type === MCP_SERVER)),
    ];
  }, [value]);
  return (
    <SkillRows
      name="connector_requirements"
      label={t('requirements.title')}
      hint={t('requirements.hint')}
      addText={t('requirements.add')}
      newRow={{}}
      disabled={disabled}
    >
      {(place) => (
        <>
          <Form.Item
            name={[place, 'connector_type']}
            rules={[{ required: true, message: t('requirements.typeRequired') }]}
          >
            <Select showSearch={{ optionFilterProp: 'label' }} placeholder={t('requirements.type')} options={types} />
          </Form.Item>
          <Form.Item noStyle dependencies={[['connector_requirements', place, 'connector_type']]}>
            {({ getFieldValue }) =>
              getFieldValue(['connector_requirements', place, 'connector_type']) === MCP_SERVER && (
                <Form.Item name={[place, 'instance_ref']}>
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
        </>
      )}
    </SkillRows>
  );
}
