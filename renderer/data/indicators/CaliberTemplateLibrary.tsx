/*
 * Shows the template library in a dialog, lets the user tick templates from several categories and
 * imports them into one folder. Ticks are kept as keys of category and id; run turns them back
 * into pairs by walking the loaded groups, sends them and reports full, partial or no success. A
 * single template can instead be handed to the parent through onUse, which imports nothing here.
 */
import { Button, Checkbox, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { type CaliberTemplate, getCaliberTemplates, importCaliberTemplates } from '../../services/caliber';
import { isCalledOff } from '../../shell/core/failures';
import { remarksText } from '../../shell/core/translations';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { FolderSelect } from '../../shell/ui/resource/FolderSelect';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';

interface LibraryProps {
  open: boolean;
  tree: readonly ResourceNode[];
  folder?: Id;
  /** Opens the dialog of a new indicator with what the template says. */
  onUse(template: CaliberTemplate): void;
  /**
   * Awaited after an import that created something, and after one that was called off.
   */
  onImported(): unknown;
  onClose(): void;
}

/** Takes indicators from the library of templates. */
export function CaliberTemplateLibrary(props: LibraryProps) {
  const { t } = useTranslation('caliber');
  return (
    <BasicModal open={props.open} title={t('templates')} width={760} showFooter={false} onCancel={props.onClose}>
      <Library {...props} />
    </BasicModal>
  );
}

function Library({ tree, folder: first, onUse, onImported, onClose }: LibraryProps) {
  const { t } = useTranslation(['caliber', 'common']);
  const message = useMessage();
  // Undefined until the templates have arrived; the spinner stands in for the list until then.
  const groups = useLoaded('templates', getCaliberTemplates).value;
  // Keys join category and id, so the same id in two categories counts as two choices.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set());
  // The folder from the props is just the starting value: a later change of the prop doesn't move
  // a choice already made here.
  const [folder, setFolder] = useState(first);
  const [isRunning, setRunning] = useState(false);

  // Works on a copy, because React skips the update when it gets the same Set again. delete
  // returns true if the key was there, so a ticked key goes and an unticked one is added.
  const toggle = (key: string) => {
    const next = new Set(chosen);
    if (!next.delete(key)) next.add(key);
    setChosen(next);
  };

  async function run(): Promise<void> {
    if (!chosen.size) return void message.warning(t('qingxuanzhishaoyige'));
    // Tests for undefined and not for falsy, so a folder with id 0 is accepted.
    if (folder === undefined) return void message.warning(t('qingxianxuanzewenjianjia'));
    // Reads the pairs from the groups instead of splitting the keys, which would be ambiguous for
    // a category with a space in its name. The items go out in the library's order, not in the
    // order of ticking.
    const items = (groups ?? []).flatMap(({ category, items: templates }) =>
      templates.flatMap(({ id }) => (chosen.has(`${category} ${id}`) ? [{ category, id }] : [])),
    );
    setRunning(true);
    try {
      const answer = await importCaliberTemplates({ items, folder });
      const created = answer.created_count ?? 0;
      const failed = Array.isArray(answer.failed) ? answer.failed : [];
      // Failures without a name are left out of the reasons but still count: one named and one
      // unnamed failure give one reason and a failed count of 2.
      const reasons = remarksText(
        failed.flatMap(({ indicator_name: name, reason }) => (name ? [reason ? `${name}：${reason}` : name] : [])),
      );
      // With 3 created and 2 failed this warns, with 0 and 2 it is an error. No failures is a
      // success, even with a count of 0.
      if (!failed.length) message.success(t('daoruchenggong', { count: created }));
      else if (created) message.warning(t('bufendaoorushibai', { created, failed: failed.length, reasons }));
      else message.error(t('daoruquanbushibai', { reasons }));
      onClose();
      // Inside the try, so a reload that fails also ends in the general error message below.
      if (created) await onImported();
    } catch (error) {
      // Without an answer it is unknown here what was created, so the list is reloaded anyway. The
      // finally block still runs and frees the button.
      if (isCalledOff(error)) {
        onClose();
        return void (await onImported());
      }
      console.error(error);
      message.error(t('caozuoshibai'));
    } finally {
      setRunning(false);
    }
  }

  // Has to stay below the hooks, as React needs them to run in the same order on each render.
  if (!groups) return <Spin className="yqt-data-spin" />;
  return (
    <div className="yqt-caliber-library">
      {groups.map(({ category, items }) => (
        <section key={category}>
          <h3>{category}</h3>
          <ul>
            {items.map((template) => {
              // Must be built exactly as in run, or a ticked template would not be found when
              // importing.
              const key = `${category} ${template.id}`;
              const { indicator_name: name, description } = template;
              return (
                <li key={key} data-chosen={chosen.has(key) || undefined}>
                  <Checkbox checked={chosen.has(key)} onChange={() => toggle(key)}>
                    <strong title={name}>{name}</strong>
                    {description && <span>{`${t('zhibishuoming')}：${description}`}</span>}
                  </Checkbox>
                  <Button type="link" size="small" onClick={() => onUse(template)}>
                    {t('useTemplate')}
                  </Button>
                </li>
              );
            })}
          </ul>
        </section>
      ))}
      <footer>
        <FolderSelect tree={tree} value={folder} placeholder={t('folder')} onChange={setFolder} />
        <Button onClick={onClose}>{t('common:quxiao')}</Button>
        <Button type="primary" loading={isRunning} onClick={() => void run()}>
          {t('import')}
        </Button>
      </footer>
    </div>
  );
}
