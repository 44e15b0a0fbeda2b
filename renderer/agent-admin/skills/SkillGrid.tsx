/*
 * Filters a loaded list of skills by the search text, cuts one page out of the result and shows it
 * as cards with a state, a menu and an optional click. Search text and paging are the only state
 * held here; the skills, their rights and their actions come from the caller. Data flows from
 * `list` through `found` to `shown`, and the page number is fitted to the result at each
 * rendering. Reloading and retrying both go back to `list`.
 */
import { EllipsisOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, type MenuProps, Pagination, Tag, Upload } from 'antd';
import { type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SkillConfig } from '../../services/agent/skills';
import { AssetCard } from '../../shell/ui/assets/AssetCard';
import { AssetGrid } from '../../shell/ui/assets/AssetGrid';
import type { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import { SearchFilter } from '../../shell/ui/list/SearchFilter';
import { StatusDot } from '../../shell/ui/list/StatusTag';
import { MoreMenu } from '../../shell/ui/menu/MoreMenu';
import { SkillIcon } from '../../shell/ui/SkillIcon';
import { nameOf, SOURCE_NS_COLOR } from './skillRights';
import './skills.css';

const PAGE_SIZE = 24;

interface SkillGridProps {
  title?: ReactNode;
  variant?: 'page' | 'embedded';
  actions?: ReactNode;
  /**
   * Owned by the caller, who can reload it too. While a reload runs, the cards already loaded
   * stay; the grid counts as loading only as long as there is no value.
   */
  list: ReturnType<typeof useLoaded<SkillConfig[]>>;
  isActive(skill: SkillConfig): boolean;
  /** What the user may do with it; without any, the menu says so. */
  menuOf(skill: SkillConfig): NonNullable<MenuProps['items']>;
  /**
   * Without it the cards get no click handler.
   */
  onOpen?(skill: SkillConfig): void;
  /** Takes an archive; without it there is no import. */
  onImport?(archive: File): void;
}

/** Skills as cards, searched and paged here: the server sends them all. */
export function SkillGrid({ title, variant, actions, list, isActive, menuOf, onOpen, onImport }: SkillGridProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const [search, setSearch] = useState('');
  // Page and size change together: a new page size starts again at page 1, since the old number
  // would point at other skills.
  const [{ page, pageSize }, setPaging] = useState({ page: 1, pageSize: PAGE_SIZE });
  // Typing stays fluid, because React may filter with the older text first and catch up later.
  // Trimmed and in lower case, as the texts are compared in lower case too.
  const wanted = useDeferredValue(search.trim().toLowerCase());
  // One matching text is enough, and a missing one never matches. An empty search is contained in
  // every text, so it hides no skill that has one.
  const found = useMemo(
    () =>
      (list.value ?? []).filter((skill) =>
        [skill.name, skill.display_name, skill.description].some((text) => text?.toLowerCase().includes(wanted)),
      ),
    [list.value, wanted],
  );
  // At least 1, also when nothing is found: 49 skills at 24 a page make 3 pages, and 0 skills
  // still make 1.
  const lastPage = Math.max(1, Math.ceil(found.length / pageSize));
  // The stored page can lie beyond the end once a reload brings fewer skills. With page 3 stored
  // and 30 skills left, page 2 is shown instead of an empty grid.
  const current = Math.min(page, lastPage);
  // Page 2 of 24 takes the indexes 24 to 47; slice cuts a last page short by itself.
  const shown = found.slice((current - 1) * pageSize, current * pageSize);
  return (
    <ModernListLayout
      title={title}
      variant={variant}
      flat={variant === 'embedded'}
      actions={actions}
      filterBar={
        <div className="yqt-skill-search">
          <SearchFilter
            placeholder={t('search')}
            onSearch={(text) => {
              setSearch(text);
              // A new search starts at its first hits, and the chosen page size stays.
              setPaging({ page: 1, pageSize });
            }}
          />
        </div>
      }
      toolbarExtra={
        <>
          {onImport && (
            <Upload
              accept=".zip"
              showUploadList={false}
              beforeUpload={(file) => {
                onImport(file);
                // False keeps the upload component from sending the file itself; the caller has it
                // already.
                return false;
              }}
            >
              <Button>{t('importZip')}</Button>
            </Upload>
          )}
          <Button
            type="text"
            icon={<ReloadOutlined />}
            aria-label={t('common:shuaxin')}
            onClick={() => void list.reload()}
          />
        </>
      }
    >
      <AssetGrid
        ariaLabel={t('title')}
        loading={list.loading && !list.value}
        error={list.hasFailed}
        onRetry={() => void list.reload()}
        empty={!shown.length}
        emptyDescription={t('none')}
      >
        {shown.map((skill) => (
          <AssetCard
            key={skill.id}
            icon={<SkillIcon iconUrl={skill.icon_url || skill.icon} displayName={nameOf(skill)} name={skill.name} />}
            title={nameOf(skill)}
            extra={
              <StatusDot type={isActive(skill) ? 'success' : 'idle'}>{t(isActive(skill) ? 'on' : 'off')}</StatusDot>
            }
            description={skill.description}
            meta={
              <>
                {skill.source_ns && (
                  <Tag color={SOURCE_NS_COLOR[skill.source_ns]}>
                    {t(`namespaces.${skill.source_ns}`, { defaultValue: skill.source_ns })}
                  </Tag>
                )}
                {formatTime(skill.update_time)}
              </>
            }
            onClick={onOpen && (() => onOpen(skill))}
            actions={
              <MoreMenu
                label={`${t('common:gengduo')}: ${nameOf(skill)}`}
                icon={<EllipsisOutlined />}
                items={() => {
                  const items = menuOf(skill);
                  // An empty menu gets one disabled entry, which explains itself and can't be
                  // chosen.
                  return items.length
                    ? items
                    : [{ key: 'view-only', label: t('skillManager.viewOnly'), disabled: true }];
                }}
              />
            }
          />
        ))}
      </AssetGrid>
      {found.length > pageSize && (
        <Pagination
          size="small"
          align="end"
          style={{ marginTop: 16 }}
          current={current}
          pageSize={pageSize}
          total={found.length}
          onChange={(next, size) => setPaging({ page: size === pageSize ? next : 1, pageSize: size })}
        />
      )}
    </ModernListLayout>
  );
}
