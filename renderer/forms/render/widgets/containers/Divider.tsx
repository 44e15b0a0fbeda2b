/*
 * Draws a horizontal line, or a title between two such lines; the title's position is only a class
 * name, left to the style sheet.
 */
import type { CSSProperties } from 'react';
import { registerWidget, type WidgetProps } from '../../registry';

interface DividerProps extends WidgetProps {
  title?: string;
  variant?: CSSProperties['borderTopStyle'];
  titlePosition?: 'left' | 'center' | 'right';
  titleColor?: string;
}

function Divider({ title, variant = 'solid', titlePosition = 'center', titleColor, style }: DividerProps) {
  // The same element stands on both sides of a title. Of `style` only the border colour is used.
  const line = (
    <span className="fr-divider__line" style={{ borderTopStyle: variant, borderTopColor: style?.borderColor }} />
  );
  if (!title) return <div className="fr-divider">{line}</div>;
  return (
    <div className={`fr-divider fr-divider--with-title fr-divider--title-${titlePosition}`}>
      {line}
      <span className="fr-divider__title" style={{ color: titleColor }}>
        {title}
      </span>
      {line}
    </div>
  );
}

registerWidget({ widget: 'divider', component: Divider });
