/*
 * Shows the current partner of a new conversation and, where there is a choice, opens a searchable
 * list of agents and digital employees. Both kinds are turned into the same shape of choice,
 * grouped under two headings, and told apart by prefixed keys. A chosen partner goes to the
 * caller's onChoose; nothing here writes to the store. The employee picture is shared with other
 * parts of the page.
 */
import { CheckOutlined, DownOutlined, LoadingOutlined } from '@ant-design/icons';
import { Input } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DigitalEmployeeAvatar, getDigitalEmployeeDisplayName } from '../../shell/ui/DigitalEmployeeAvatar';
import { ChoicePanel } from '../../shell/ui/menu/ChoicePanel';
import { AgentMark } from '../views/message/AgentMark';
import { SearchIcon } from './sidebar/icons';
import { currentPartner, type Partner } from './state/choices';
import { useAgentPage, usePageState } from './state/pageStore';
import { walkRows } from './walkRows';

/** Tell an agent from a digital employee where both stand in one list. */
const AGENT_PREFIX = 'agent:';
const EMPLOYEE_PREFIX = 'employee:';

/**
 * Carries the whole partner along, so that a click can hand it on without looking it up by key.
 */
interface Choice {
  key: string;
  name: string;
  note?: string;
  picture: ReactNode;
  partner: Partner;
}

/**
 * Must build keys just as the lists below do, or the tick goes missing. Agent 7 becomes 'agent:7'
 * and employee 7 'employee:7', so equal ids do not clash.
 */
const keyOf = ({ type, item }: Partner) => (type === 'agent' ? AGENT_PREFIX : EMPLOYEE_PREFIX) + item.id;

/** The agent or digital employee with whom the new conversation is held. */
export function AgentPicker({ onChoose }: { onChoose(partner: Partner): void }) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const agents = usePageState((state) => state.selectableAgents);
  const employees = usePageState((state) => state.employees);
  const isLoading = usePageState((state) => state.isLoadingEmployees);
  // The results of these two calls are not used, but the subscriptions are: currentPartner is
  // given the page, not a selected value, so without them a new choice would not draw the picker
  // again.
  usePageState((state) => state.selectedAgentId);
  usePageState((state) => state.selectedDigitalEmployee);
  const current = currentPartner(page);

  const groups: { label: string; choices: Choice[] }[] = [
    {
      label: t('aiAgent.agents'),
      choices: agents.map((item) => ({
        key: AGENT_PREFIX + item.id,
        name: item.name ?? '',
        note: String(item.description ?? ''),
        picture: <AgentMark />,
        partner: { type: 'agent', item },
      })),
    },
    {
      label: t('aiAgent.employees'),
      choices: employees.map((item) => ({
        key: EMPLOYEE_PREFIX + item.id,
        name: getDigitalEmployeeDisplayName(item),
        note: item.position,
        picture: <EmployeeAvatar employee={item} />,
        partner: { type: 'digitalEmployee', item },
      })),
    },
  ];
  // Stands after the hooks, which have to run in the same order on every draw.
  if (!current) return null;
  // Counts agents and employees together. One agent and no employees make 1, so a plain label is
  // shown; as soon as one employee has loaded the count is 2 and the label becomes a button.
  const isOnly = groups.flatMap(({ choices }) => choices).length < 2;
  const face = (
    <>
      {current.type === 'agent' ? <AgentMark /> : <EmployeeAvatar employee={current.item} compact />}
      <strong>{current.type === 'agent' ? current.item.name : getDigitalEmployeeDisplayName(current.item)}</strong>
    </>
  );
  if (isOnly) return <span className="chat-sdk-partner">{face}</span>;

  return (
    <ChoicePanel
      placement="bottomLeft"
      content={(close) => (
        <PartnerList
          groups={groups}
          chosen={keyOf(current)}
          isLoading={isLoading}
          onChoose={(partner) => {
            // The panel closes first, before the choice changes the page around it.
            close();
            onChoose(partner);
          }}
        />
      )}
    >
      <button type="button" className="chat-sdk-partner" aria-haspopup="dialog">
        {face}
        <DownOutlined aria-hidden />
      </button>
    </ChoicePanel>
  );
}

interface PartnerListProps {
  groups: { label: string; choices: Choice[] }[];
  /**
   * The prefixed key of the current partner, not its bare id.
   */
  chosen: string;
  isLoading: boolean;
  onChoose(partner: Partner): void;
}

function PartnerList({ groups, chosen, isLoading, onChoose }: PartnerListProps) {
  const { t } = useTranslation('pages/dataApplication');
  const [search, setSearch] = useState('');
  // ' Sales ' becomes 'sales'. An empty search becomes an empty string, which is part of every
  // text, so all choices stay.
  const wanted = search.trim().toLowerCase();

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: leads the arrow keys from one control to the next
    <div className="chat-sdk-partners" onKeyDown={(event) => walkRows(event, 'section > button')}>
      <Input
        allowClear
        prefix={<SearchIcon />}
        placeholder={t('common:sousuo')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {groups.map(({ label, choices }) => {
        // Name and note are searched as one text: 'Anna' with the note 'Sales lead' is found by
        // 'lead' and also by 'anna sales'.
        const found = choices.filter(({ name, note }) => `${name} ${note ?? ''}`.toLowerCase().includes(wanted));
        // A group without a match loses its heading as well.
        if (!found.length) return null;
        return (
          <section key={label}>
            <h3>{label}</h3>
            {found.map(({ key, name, note, picture, partner }) => (
              <button key={key} type="button" aria-pressed={key === chosen} onClick={() => onChoose(partner)}>
                {picture}
                <span>
                  {name}
                  {note && <small>{note}</small>}
                </span>
                {key === chosen && <CheckOutlined aria-hidden />}
              </button>
            ))}
          </section>
        );
      })}
      {isLoading && <LoadingOutlined />}
    </div>
  );
}

export function EmployeeAvatar({
  employee,
  compact = false,
}: {
  /**
   * Taken from the avatar's own props, so that the two cannot drift apart.
   */
  employee: Parameters<typeof DigitalEmployeeAvatar>[0]['employee'];
  compact?: boolean;
}) {
  return <DigitalEmployeeAvatar employee={employee} size={compact ? 18 : 28} />;
}
