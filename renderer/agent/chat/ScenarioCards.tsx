/*
 * Shows the templates as a list of cards and hands the clicked one to the parent. Each card's icon
 * comes from its title if that is a known one, otherwise from its position in the list.
 */
import {
  AuditOutlined,
  BarChartOutlined,
  BulbOutlined,
  CommentOutlined,
  CompassOutlined,
  FileTextOutlined,
  FolderOpenOutlined,
  FormOutlined,
  PieChartOutlined,
  ProjectOutlined,
  RocketOutlined,
  SolutionOutlined,
  ToolOutlined,
} from '@ant-design/icons';
import type { ComponentType } from 'react';
import type { PromptTemplate } from '../../services/agent/skills';
import { previewTemplate } from '../composer/templates';

interface CardIcon {
  Icon: ComponentType<{ style?: { fontSize: number }; 'aria-hidden'?: boolean }>;
  /**
   * Used as a class name on the icon's frame, so a new tint needs a style to match.
   */
  tint: 'info' | 'success' | 'warning' | 'error';
}

const REPORT: CardIcon = { Icon: FileTextOutlined, tint: 'info' };
const ANALYSIS: CardIcon = { Icon: BarChartOutlined, tint: 'success' };
const CHECK: CardIcon = { Icon: AuditOutlined, tint: 'warning' };
/**
 * Looked up by the exact title, with both languages leading to the same icon. A title that differs
 * in a single character gets a default icon.
 */
const ICONS = new Map([
  ['周报', REPORT],
  ['Weekly report', REPORT],
  ['销售分析', ANALYSIS],
  ['Sales analysis', ANALYSIS],
  ['合同检查', CHECK],
  ['Contract check', CHECK],
]);
/** More than there are cards, as a rule, so that each has its own. */
const DEFAULT_ICONS: readonly CardIcon[] = [
  { Icon: FolderOpenOutlined, tint: 'warning' },
  { Icon: FormOutlined, tint: 'info' },
  { Icon: CommentOutlined, tint: 'success' },
  { Icon: SolutionOutlined, tint: 'error' },
  { Icon: ProjectOutlined, tint: 'info' },
  { Icon: PieChartOutlined, tint: 'warning' },
  { Icon: BulbOutlined, tint: 'success' },
  { Icon: RocketOutlined, tint: 'error' },
  { Icon: CompassOutlined, tint: 'info' },
  { Icon: ToolOutlined, tint: 'warning' },
];

interface ScenarioCardsProps {
  templates: readonly PromptTemplate[];
  onChoose(template: PromptTemplate): void;
}

/** What one could begin with. */
export function ScenarioCards({ templates, onChoose }: ScenarioCardsProps) {
  return (
    <ul className="chat-sdk-scenarios">
      {templates.map((template, position) => {
        // The remainder keeps the index inside the list, so the `!` holds as long as the list
        // isn't empty. With ten defaults, position 12 takes index 2, the comment icon. Cards with
        // a known title count as positions too: after one at position 0, the next card starts with
        // index 1, the form icon.
        const { Icon, tint } = ICONS.get(template.title) ?? DEFAULT_ICONS[position % DEFAULT_ICONS.length]!;
        return (
          <li key={template.id}>
            <button type="button" onClick={() => onChoose(template)}>
              <span className={`chat-sdk-scenario-icon ${tint}`}>
                <Icon aria-hidden style={{ fontSize: 22 }} />
              </span>
              <strong>{template.title}</strong>
              {template.content && <span>{previewTemplate(template.content)}</span>}
            </button>
          </li>
        );
      })}
    </ul>
  );
}
