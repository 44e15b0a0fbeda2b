import { Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../services/agent/request';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

interface ChoicesSelectProps {
  /** What there is to choose from: records with an `id` and a `name` or `display_name`. */
  read(): Promise<object[]>;
  id?: string;
  /** Null in some tasks. */
  value?: readonly Id[] | null;
  onChange?(ids: Id[]): void;
}

/**
 * Several of the things that agents work with, such as skills. One that is no longer on offer stays, and says so, until
 * somebody takes it out.
 */
export function ChoicesSelect({ read, value, onChange, ...select }: ChoicesSelectProps) {
  const { t } = useTranslation('pages/agentAdmin');
  const chosen = value ?? [];
  const { value: choices, loading } = useLoaded('choices', () => read());
  /** Ids by their text: some servers send numbers, and get them back. */
  const [options, ids] = useMemo(() => {
    const records = (choices ?? []) as { id: Id; name?: string; display_name?: string }[];
    return [
      records.map(({ id, name, display_name }) => ({ value: String(id), label: display_name || name })),
      new Map(records.map(({ id }) => [String(id), id])),
    ];
  }, [choices]);
  return (
    <Select
      {...select}
      mode="multiple"
      loading={loading && !choices}
      showSearch={{ optionFilterProp: 'label' }}
      options={options}
      value={chosen.map(String)}
      labelRender={({ label, value: id }) => label ?? (choices ? `${id} (${t('unavailable')})` : id)}
      onChange={(next) =>
        onChange?.(next.map((text) => chosen.find((id) => String(id) === text) ?? ids.get(text) ?? text))
      }
    />
  );
}
