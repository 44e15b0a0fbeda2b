/*
 * Shows a skill's SKILL.md and lets the user edit it, apart from the skill's form. What was loaded
 * and what was typed are kept separately, and comparing them decides whether there is something to
 * save. Saving hands the known text, the new one and a fresh read to saveChanges, then takes over
 * the text that comes back. The surrounding editor learns of unsaved work through onChangedState.
 */
import { Alert, Button, Input, Spin, Typography } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { SkillConfig } from '../../../services/agent/skills';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftValues } from '../../../shell/ui/saving/useLeftForm';
import { useTold } from '../../parts/useTold';

const FILE = 'SKILL.md';

interface SkillMdTabProps {
  skill: SkillConfig;
  onChangedState(isChanged: boolean): void;
}

/** What the skill tells the agents, without the head that the server writes. */
export function SkillMdTab({ skill, onChangedState }: SkillMdTabProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const told = useTold();
  const { value: stored, hasFailed, update, reload } = useLoaded(skill.id, (id) => agentApi.readSkillFile(id, FILE));
  // Undefined means that nothing was typed, so the loaded text shows through. An empty string is
  // real input: a user who deletes everything sees an empty field, not the stored text again.
  const [text, setText] = useState<string>();
  const shown = text ?? stored ?? '';
  const record = `${FILE} of skill ${skill.id}`;
  const isUnsure = useLostAnswer(record);
  // Typing "a" and deleting it again counts as unchanged. An unsure record counts as changed even
  // with equal texts, which keeps the save button usable.
  const isChanged = stored !== undefined && (isUnsure || shown !== stored);
  useEffect(() => onChangedState(isChanged), [isChanged]);
  // Nothing is registered before the text has loaded, as an empty field would pass for the user's
  // version until then.
  useLeftValues(stored !== undefined && record, {
    isChanged,
    read: () => ({ text: shown }),
    fill: (left) => setText(String(left.text)),
  });

  const [isSaving, save] = useSingleRun(async () => {
    // Declared outside the callback because the stored text is needed after told has finished; it
    // stays undefined if nothing was saved.
    let saved: { text: string } | undefined;
    await told(
      async () => {
        saved = await saveChanges({
          record,
          known: { text: stored ?? '' },
          value: { text: shown },
          read: () => quietAgentApi.readSkillFile(skill.id, FILE),
          partsOf: (text) => ({ text }),
          write: () => quietAgentApi.writeSkillFile(skill.id, FILE, shown),
          nameOf: { text: FILE },
        });
        return saved !== undefined;
      },
      { success: t('common:baocunchenggong'), failure: t('common:caozuoshibai') },
    );
    if (!saved) return;
    const { text: kept } = saved; // the server may write it in another way
    update(() => kept);
    // Typing may go on during the save. If "A" was sent and the field now holds "AB", the input
    // stays and counts as unsaved; otherwise it is dropped and the stored text shows.
    setText((now) => (now === shown ? undefined : now));
  });

  // This must come before the test for undefined, or a failed first load would show the spinner
  // with no way to retry.
  if (hasFailed) return <LoadFailed onRetry={reload} />;
  if (stored === undefined) return <Spin className="yqt-skill-spin" />;
  if (skill.is_system) {
    return (
      <>
        <Alert showIcon type="info" title={t('skillManager.systemSkillFileReadOnly')} style={{ marginBottom: 12 }} />
        <Input.TextArea readOnly rows={20} value={shown} className="yqt-skill-text" aria-label={FILE} />
      </>
    );
  }
  return (
    <>
      <div className="yqt-skill-text-bar">
        <Typography.Text type="secondary">{t('skillMdHint')}</Typography.Text>
        <Button size="small" type="primary" disabled={!isChanged} loading={isSaving} onClick={() => void save()}>
          {t('common:baocun')}
        </Button>
      </div>
      <Input.TextArea
        rows={22}
        value={shown}
        className="yqt-skill-text"
        aria-label={FILE}
        onChange={({ target }) => setText(target.value)}
      />
      {isChanged && <Typography.Text type="warning">{t('skillManager.unsavedChanges')}</Typography.Text>}
    </>
  );
}
