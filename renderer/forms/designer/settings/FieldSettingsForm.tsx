/*
 * Shows the settings that apply to the field selected on the canvas and writes each change back to
 * the store as a patch at that field's path. The list comes from settingsOf, is narrowed by each
 * setting's isShown, and is drawn through SettingControl. The store can also ask for one setting
 * by name; the form then scrolls to it, focuses it, marks it for a moment and clears the request.
 */
import { Form } from 'antd';
import { useDeferredValue, useEffect, useMemo, useRef } from 'react';
import type { FormField } from '../../../contracts/form';
import type { PlainRecord } from '../../../kernel/records';
import { classes } from '../../../shell/ui/classes';
import { getFieldAtPath, isPathInTableList, ruleSourceOf } from '../lookups';
import { collectFieldOptions } from '../rules/fields';
import { useBuilderActions, useBuilderStore } from '../store';
import { useDesignerText } from '../texts';
import { settingsOf } from './fieldSettings';
import { SettingControl } from './SettingControl';

/** Switches stand beside their label. */
const BESIDE = new Set(['switch', 'several']);

/** All settings of the selected field. */
export function FieldSettingsForm() {
  const text = useDesignerText();
  const schema = useBuilderStore((state) => state.schema);
  // The canvas shows the selection at once; its many settings may take a frame more.
  const path = useDeferredValue(useBuilderStore((state) => state.selectedPath));
  const asked = useBuilderStore((state) => state.askedSetting);
  const { updateElementProps, clearAskedSetting } = useBuilderActions();
  const box = useRef<HTMLDivElement>(null);
  // The schema is current while the path may lag behind, so the path can point to a field that is
  // already gone.
  const field = getFieldAtPath(schema, path);
  // The second argument leaves the edited field out, so that a rule is not offered its own field
  // as a source. As a hook, this has to run before the early return below.
  const fieldOptions = useMemo(
    () => (path ? collectFieldOptions(schema, ruleSourceOf(schema, path)) : []),
    [schema, path],
  );

  // The path is a dependency because the asked setting may only be drawn once the deferred path
  // has caught up. Until it is found, the request stays.
  useEffect(() => {
    const setting = asked && box.current?.querySelector(`[data-setting="${CSS.escape(asked)}"]`);
    if (!setting) return;
    setting.scrollIntoView({ block: 'center' });
    // A normal focus could scroll again and undo the centring.
    setting.querySelector<HTMLElement>('input, button, textarea')?.focus({ preventScroll: true });
    setting.classList.add('sb-setting-asked');
    // Clearing the request at once would rerun the effect, and its cleanup would cancel the timer
    // that takes the mark away.
    const timer = setTimeout(() => {
      setting.classList.remove('sb-setting-asked');
      clearAskedSetting();
    }, 1600);
    return () => clearTimeout(timer);
  }, [asked, path, clearAskedSetting]);

  if (!field || !path) return null;
  const onPatch = (patch: PlainRecord, isTyping?: boolean) => updateElementProps(path, patch, { isTyping });
  // Dropping the last step gives the parent's path; a field directly inside a table list is a
  // column.
  const isColumn = isPathInTableList(schema, path.slice(0, -1));
  return (
    <div ref={box} className="sb-field-settings">
      <Form layout="vertical" component="div">
        {settingsOf(field, isColumn).map((setting) => {
          const { name, label, widget = 'input', isShown } = setting;
          if (isShown && !(isShown as (field: FormField) => boolean)(field)) return null;
          const control = <SettingControl {...{ setting, field, fieldOptions, text, onPatch }} />;
          return (
            <div key={name} data-setting={name} className={classes(BESIDE.has(widget) && 'sb-setting-beside')}>
              {widget === 'rules' ? control : <Form.Item label={text(label ?? name)}>{control}</Form.Item>}
            </div>
          );
        })}
      </Form>
    </div>
  );
}
