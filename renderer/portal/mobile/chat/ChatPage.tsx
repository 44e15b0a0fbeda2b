/*
 * Shows the phone's chat as one ChatPanel and keeps it in step with two sources: the address,
 * whose `conversation` parameter names the open conversation, and the agent settings, which hold
 * model, agent and skills. The panel reports back through callbacks: a begun conversation puts its
 * id into the address, and a loaded one hands over its record, from which title, employee, model
 * and agent are taken. While the address names no conversation, the header offers the choice of
 * agent instead of a title.
 */
import { DownOutlined, EditOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatPanel, getDefaultModelId, skillMode } from '../../../agent';
import { DigitalEmployeeAvatar, getDigitalEmployeeDisplayName } from '../../../shell/ui/DigitalEmployeeAvatar';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import type { Place } from '../MobileApp';
import { PhoneHeader } from '../PhoneHeader';
import { type AgentSettings, useAgentSettings } from './agentSettings';
import { type OpenedConversation, pickRandomPrompts, usualSkill } from './suggestions';

/** Conversations of the phone have a place of their own beside those of the full page. */
const CHAT = { scopeKey: 'phone' };

/** A conversation with the platform's agents. */
export default function ChatPage({ place }: { place: Place }) {
  const { t } = useTranslation(['pages/mobile', 'pages/dataApplication']);
  const [settings, update] = useAgentSettings();
  const { models, modelId, skills, skillValues, agents, agentId, templates } = settings;
  const [opened, setOpened] = useState<OpenedConversation>();
  const conversationId = place.query.get('conversation');
  // The record counts only while the address names it: after a change from 7 to 8, `opened` still
  // holds 7 until 8 has been loaded, and its title must not show for 8. Ids are compared as
  // strings, since the address holds text.
  const conversation = conversationId === String(opened?.id) ? opened : undefined;
  const employee = conversation?.digital_employee_info ?? undefined;
  const agent = agents.find(({ id }) => String(id) === String(agentId));
  // Drawn by chance, so without the memo each render would show other prompts. A new draw comes
  // only with a new list of templates.
  const prompts = useMemo(() => pickRandomPrompts(templates), [templates]);
  const usual = conversation && usualSkill(conversation, skills);
  const workModes = useMemo(
    () => [
      {
        label: t('pages/dataApplication:aiAgent.skills'),
        options: skills.map(({ id, display_name, name, description }) => ({
          value: skillMode(id),
          label: display_name || name,
          description,
        })),
      },
    ],
    [skills, t],
  );

  /** Rises with each new conversation: the id of an earlier one may come late. */
  const begun = useRef(0);
  // Holds the latest place, so that a callback made in an earlier render looks at the address as
  // it is now, not as it was then.
  const now = useRef(place);
  now.current = place;
  function begin() {
    // The counter is noted when the conversation begins and compared when its id arrives. Begun at
    // 0, then a new one is started and the counter is 1: the late id finds 0 against 1 and is
    // dropped. An address that already names a conversation isn't overwritten either.
    const own = begun.current;
    return (id: string) => {
      if (own === begun.current && !now.current.query.has('conversation')) now.current.go({ conversation: id });
    };
  }
  function startNew() {
    begun.current += 1;
    // A loaded conversation without a model leaves `modelId` null, so the new one gets the
    // default. A model that is set stays.
    update(({ modelId }) => ({ modelId: modelId ?? getDefaultModelId(models) }));
    place.go({}, { step: true });
  }
  /** It goes on with whom it was held; what the user chooses then counts. */
  function take(record: OpenedConversation) {
    setOpened(record);
    // When the same conversation is loaded again only its record is renewed, so the model and
    // agent chosen since then stay.
    if (record.id === opened?.id) return;
    // A record without a model sets null, while one without an agent leaves the chosen agent as it
    // is.
    update({ modelId: record.llm_model ?? null, ...(record.agent && { agentId: record.agent }) });
  }

  // A digital employee goes before the chosen agent, for the name here as for the `agentId` given
  // to the panel.
  const name = employee ? getDigitalEmployeeDisplayName(employee) : agent?.name;
  return (
    <ChatPanel
      isPhone
      chatConfig={CHAT}
      externalConversationId={conversationId}
      onConversationBegun={begin}
      onConversationLoaded={take}
      agentId={employee?.id ?? agentId}
      agentName={name}
      digitalEmployeeId={employee?.id}
      models={models}
      llmModelId={modelId}
      onModelChange={(id) => update({ modelId: id })}
      workModeOptions={workModes}
      workModeValue={skillValues}
      usualWorkModes={usual && [skillMode(usual.id)]}
      onWorkModeChange={(values) => update({ skillValues: values })}
      templates={prompts}
      agentAvatar={employee && <DigitalEmployeeAvatar employee={employee} size="small" />}
      header={
        <PhoneHeader
          title={
            conversationId ? (
              (conversation?.title ?? name ?? t('pages.chat'))
            ) : (
              <AgentChoice settings={settings} onChoose={(id) => update({ agentId: id })} />
            )
          }
        >
          <Button type="text" icon={<EditOutlined />} aria-label={t('xinduihua')} onClick={startNew} />
        </PhoneHeader>
      }
      greeting={
        <div className="yqt-phone-greeting">
          <h2>
            {t(agent ? 'pages/dataApplication:aiAgent.greetingBy' : 'pages/dataApplication:aiAgent.greeting', {
              name: agent?.name,
            })}
          </h2>
          <p>{agent?.description ? String(agent.description) : t('pages/dataApplication:aiAgent.greetingNote')}</p>
        </div>
      }
    />
  );
}

interface AgentChoiceProps {
  settings: AgentSettings;
  onChoose(id: string): void;
}

function AgentChoice({ settings: { agents, agentId }, onChoose }: AgentChoiceProps) {
  const { t } = useTranslation('pages/mobile');
  const chosen = agents.find(({ id }) => String(id) === String(agentId));
  // With fewer than two agents there is nothing to choose, so plain text replaces the menu: the
  // agent's name, or the page's title while there is none.
  if (agents.length < 2) return chosen?.name ?? t('pages.chat');
  return (
    <ChoiceMenu
      menu={{
        className: 'yqt-phone-menu',
        selectedKeys: [String(agentId)],
        items: agents.map(({ id, name }) => ({ key: String(id), label: name })),
        // Menu keys are strings, so the id comes back as text even where the agent's own is a
        // number. That is why agents are looked up through String().
        onClick: ({ key }) => onChoose(key),
      }}
    >
      <button type="button" className="yqt-phone-agent">
        {chosen?.name}
        <DownOutlined aria-hidden />
      </button>
    </ChoiceMenu>
  );
}
