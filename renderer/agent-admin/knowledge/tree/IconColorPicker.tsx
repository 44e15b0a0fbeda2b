/*
 * Lets the user pick an icon and a colour from the presets. It holds no choice itself: the chosen
 * values come in as props, and each click is handed to the parent, whose next render marks the
 * pressed button.
 */
import { useTranslation } from 'react-i18next';
import { COLOR_PRESETS, ICON_PRESETS } from './presets';
import '../../../shell/ui/plainButtons.css';
import '../knowledge.css';

interface IconColorPickerProps {
  icon?: string;
  /**
   * Compared with the presets as plain text, so a colour outside the list leaves no swatch
   * pressed. When left out, the first preset counts as chosen.
   */
  color?: string;
  onIconChange(icon: string): void;
  onColorChange(color: string): void;
}

/** The look of a knowledge base. */
export function IconColorPicker({ icon, color = COLOR_PRESETS[0], onIconChange, onColorChange }: IconColorPickerProps) {
  const { t } = useTranslation('pages/knowledgeBase');
  return (
    <div className="yqt-knowledge-look yqt-plain-buttons">
      <span>{t('tubiao')}</span>
      <div>
        {Object.entries(ICON_PRESETS).map(([name, Icon]) => {
          // The chosen icon's background is the colour with two hex digits of opacity added:
          // '#1677ff' gives '#1677ff12', about 7 percent. This needs six-digit colours.
          const isChosen = name === icon;
          return (
            <button
              key={name}
              type="button"
              aria-label={`${t('tubiao')} ${name}`}
              aria-pressed={isChosen}
              style={isChosen ? { color, borderColor: color, background: `${color}12` } : undefined}
              onClick={() => onIconChange(name)}
            >
              <Icon />
            </button>
          );
        })}
      </div>
      <span>{t('tubiaoyanse')}</span>
      <div>
        {COLOR_PRESETS.map((preset) => (
          <button
            key={preset}
            type="button"
            className="yqt-knowledge-colour"
            aria-label={`${t('tubiaoyanse')} ${preset}`}
            aria-pressed={preset === color}
            style={{
              background: preset,
              boxShadow:
                preset === color ? `0 0 0 2px var(--ant-qn-color-bg-container), 0 0 0 4px ${preset}` : undefined,
            }}
            onClick={() => onColorChange(preset)}
          />
        ))}
      </div>
    </div>
  );
}
