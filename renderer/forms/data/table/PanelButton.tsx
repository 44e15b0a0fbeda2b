import { Badge, Button } from 'antd';
import type { ReactNode } from 'react';
import { ChoicePanel } from '../../../shell/ui/menu/ChoicePanel';

interface PanelButtonProps {
  title: string;
  icon: ReactNode;
  /** How many rules count now. */
  count: number;
  children(close: () => void): ReactNode;
}

/** A phone is hardly wider than the panel, which would lie outside it on either side of the button. */
const SHIFTED = { shiftX: true, adjustY: 1 } as const;

/** Opens a panel of rules, which begins with those that count each time. */
export function PanelButton({ title, icon, count, children }: PanelButtonProps) {
  return (
    <ChoicePanel placement="bottomLeft" autoAdjustOverflow={SHIFTED} content={children}>
      <Badge count={count} size="small" offset={[-4, 4]}>
        <Button type="text" icon={icon}>
          {title}
        </Button>
      </Badge>
    </ChoicePanel>
  );
}
