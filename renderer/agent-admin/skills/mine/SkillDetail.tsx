/*
 * Shows a skill in a drawer for reading: its icon, description and tools, and below them its
 * SKILL.md, either rendered or as source. The drawer follows the skill it is given, while the text
 * is loaded by a component of its own, mounted once there is a skill.
 */
import { Drawer, Empty, Segmented, Spin, Tag } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MarkdownRenderer } from '../../../agent';
import { agentApi } from '../../../services/agent';
import type { SkillConfig } from '../../../services/agent/skills';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SkillIcon } from '../../../shell/ui/SkillIcon';
import { nameOf } from '../skillRights';
import '../skills.css';

interface SkillDetailProps {
  /** The drawer is open while there is one. */
  skill?: SkillConfig;
  onClose(): void;
}

/** What a skill tells the agents. */
export function SkillDetail({ skill, onClose }: SkillDetailProps) {
  const { t } = useTranslation('pages/skills');
  // Kept here and not beside the text, so switching the view loads nothing again and the choice
  // holds when another skill is opened.
  const [mode, setMode] = useState<'rendered' | 'source'>('rendered');
  // The text component is keyed by the skill's id: another skill mounts it anew, so the former
  // text is not shown under the new title.
  return (
    <Drawer
      open={skill !== undefined}
      size={720}
      destroyOnHidden
      title={skill && nameOf(skill)}
      onClose={onClose}
      extra={
        <Segmented
          value={mode}
          onChange={setMode}
          options={[
            { value: 'rendered', label: t('view.rendered') },
            { value: 'source', label: t('view.source') },
          ]}
        />
      }
    >
      {skill && (
        <>
          <header className="yqt-skill-head">
            <SkillIcon iconUrl={skill.icon_url || skill.icon} displayName={nameOf(skill)} name={skill.name} />
            <div>
              <p>{skill.description}</p>
              {skill.capability_tools?.map((tool) => (
                <Tag key={tool}>{tool}</Tag>
              ))}
            </div>
          </header>
          <SkillMarkdown key={skill.id} skill={skill} mode={mode} />
        </>
      )}
    </Drawer>
  );
}

function SkillMarkdown({ skill, mode }: { skill: SkillConfig; mode: string }) {
  const { value, loading } = useLoaded(skill.id, (id) => agentApi.readSkillFile(id, 'SKILL.md'));
  // Asked before the test for a value, or the empty picture would show while the text is still on
  // its way.
  if (loading) return <Spin className="yqt-skill-spin" />;
  // An empty file ends here as well, since an empty string counts as no value.
  if (!value) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description="SKILL.md" />;
  if (mode === 'source') return <pre className="yqt-skill-source">{value}</pre>;
  return (
    <div className="chat-sdk-root">
      <MarkdownRenderer text={value} />
    </div>
  );
}
