/*
 * Lets the user pick a permission module through two linked switches, one for the category and one
 * for the modules in it. The parent holds the chosen module; this component keeps only the
 * catalogue and whether loading failed. Until the catalogue is there a skeleton stands in, and a
 * failed load shows an error instead.
 */
import { ApartmentOutlined, AppstoreOutlined, DatabaseOutlined, KeyOutlined, RobotOutlined } from '@ant-design/icons';
import { Alert, Segmented, Skeleton } from 'antd';
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  currentModule,
  loadCatalog,
  loadedCatalog,
  operationGroup,
  type PermissionCategory,
  valuesOf,
} from './catalogue';

interface PermissionModuleSwitcherProps {
  value: string;
  onChange(module: string): void;
}

/**
 * A category with a key not listed here simply has no icon.
 */
const ICONS: Record<string, ReactNode> = {
  data: <DatabaseOutlined />,
  content: <AppstoreOutlined />,
  ai: <RobotOutlined />,
  people: <ApartmentOutlined />,
  operation: <KeyOutlined />,
};

/** Chooses the module whose rights a view shows: first a category, then one of its modules. */
export function PermissionModuleSwitcher({ value, onChange }: PermissionModuleSwitcherProps) {
  const { t } = useTranslation('pages/permissions');
  const [catalog, setCatalog] = useState(loadedCatalog);
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    // Keeps a late answer from setting state after the component is gone.
    let isShown = true;
    loadCatalog()
      .then((loaded) => isShown && setCatalog(loaded))
      .catch(() => isShown && setFailed(true));
    return () => {
      isShown = false;
    };
  }, []);
  const current = currentModule(value, catalog);
  // When currentModule settles on another module than the given one, the parent is told, and the
  // effect rests once value equals current. It stands above the early returns because hooks must
  // run in the same order on every render.
  useEffect(() => {
    if (current !== value) onChange(current);
  }, [current, value, onChange]);

  if (hasFailed) return <Alert type="error" showIcon title={t('messages.getPermissionConfigFail')} />;
  if (!catalog) return <Skeleton.Input active block size="small" />;
  const offers = (category: PermissionCategory) => valuesOf(category).some(({ key }) => key === current);
  // Falls back to the first category when none offers the current module; an empty catalogue
  // renders nothing.
  const active = catalog.categories.find(offers) ?? catalog.categories[0];
  if (!active) return null;
  const modules = valuesOf(active);
  // For an operation group the translation wins and the catalogue's name is the fallback. For
  // other modules the name wins, then the translation, then the bare key.
  const nameOf = (key: string, name?: string) => {
    const group = operationGroup(key);
    return group
      ? t(`groups.${group}`, { defaultValue: name ?? group })
      : (name ?? t(`modules.${key}`, { defaultValue: key }));
  };
  return (
    <div className="yqt-permission-modules">
      <Segmented
        aria-label={t('quanxianguanli')}
        value={active.key}
        options={catalog.categories.map(({ key }) => ({
          value: key,
          label: t(`categories.${key}`, { defaultValue: key }),
          icon: ICONS[key],
        }))}
        onChange={(key) => {
          // Changing category means choosing its first module, from which the active category is
          // derived again. A category without modules changes nothing.
          const [first] = valuesOf(catalog.categories.find((one) => one.key === key) ?? active);
          if (first) onChange(first.key);
        }}
      />
      {modules.length > 1 && (
        <Segmented
          aria-label={t(`categories.${active.key}`, { defaultValue: active.key })}
          value={current}
          options={modules.map(({ key, name }) => ({ value: key, label: nameOf(key, name) }))}
          onChange={onChange}
        />
      )}
    </div>
  );
}
