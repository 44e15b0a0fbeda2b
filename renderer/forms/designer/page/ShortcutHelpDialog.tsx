/*
 * Draws the entries of `SHORTCUTS` as one column per group, in a dialog without a footer. Nothing
 * is handled here; the list is only displayed.
 */
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { SHORTCUTS } from '../shortcuts';

/**
 * The first element of an entry names its label, the rest are its keys: `['a', 'x', 'y']` gives
 * the text `shortcut.a` and two caps. Caps serve as React keys, so they must differ within an
 * entry.
 */
export function ShortcutHelpDialog({ open, onClose }: { open: boolean; onClose(): void }) {
  const { t } = useTranslation('pages/formDesigner');
  return (
    <BasicModal open={open} title={t('shortcut.title')} width={640} showFooter={false} maskClosable onCancel={onClose}>
      <div className="sb-shortcut-panel">
        {SHORTCUTS.map(({ group, keys }) => (
          <div key={group} className="sb-shortcut-column">
            <h3 className="sb-shortcut-group-title">{t(`shortcut.group_${group}`)}</h3>
            {keys.map(([action, ...caps]) => (
              <div key={action} className="sb-shortcut-row">
                <span className="sb-shortcut-label">{t(`shortcut.${action}`)}</span>
                {caps.map((cap) => (
                  <kbd key={cap}>{cap}</kbd>
                ))}
              </div>
            ))}
          </div>
        ))}
      </div>
    </BasicModal>
  );
}
