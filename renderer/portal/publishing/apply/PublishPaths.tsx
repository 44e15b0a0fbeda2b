/*
 * Edits the list of places where an item will be published, with a name and a folder for each. The
 * list belongs to the surrounding form: every edit builds a new array and hands it to onChange.
 * Only the closed panels and the last number given out are kept here, both tied to the key of a
 * path, so keys must stay unique while the component lives.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Collapse, Input } from 'antd';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FolderChoice } from '../FolderChoice';
import { folderPath, type PublishFolders } from '../usePublishFolders';
import type { PublishPath } from './application';

interface PublishPathsProps {
  folders: PublishFolders;
  /** What a new path calls the item. */
  title: string;
  /** From the form. */
  value?: PublishPath[];
  onChange?(paths: PublishPath[]): void;
}

/** The places in which something is to stand, each in a panel of its own. */
export function PublishPaths({ folders, title, value = [], onChange }: PublishPathsProps) {
  const { t } = useTranslation('pages/publishManage');
  // Holds the closed panels rather than the open ones, so that a path just added starts open.
  const [closed, setClosed] = useState<readonly number[]>([]);
  /** The numbers of paths are not used again: one that has gone leaves nothing to the next. */
  const lastKey = useRef(0);

  // Replaces just the path with this key and leaves the others as the same objects.
  const change = (key: number, changed: Partial<PublishPath>) =>
    onChange?.(value.map((path) => (path.key === key ? { ...path, ...changed } : path)));
  function add(): void {
    // Takes the larger of the remembered number and those in the list, since the form's first path
    // has its key from outside. With paths 1 and 2, removing 2 and adding one gives 3; going by
    // the list alone would give 2 again, and the new panel could start closed.
    lastKey.current = Math.max(lastKey.current, ...value.map(({ key }) => key)) + 1;
    onChange?.([...value, { key: lastKey.current, publishName: title }]);
  }

  return (
    <div className="yqt-publish-paths">
      <Collapse
        size="small"
        activeKey={value.flatMap(({ key }) => (closed.includes(key) ? [] : [key]))}
        onChange={(open) => {
          // Collapse reports its keys as text, while paths have numbers. The closed list is then
          // rebuilt from the present paths, which also drops the keys of removed ones.
          const keys = open.map(Number);
          setClosed(value.flatMap(({ key }) => (keys.includes(key) ? [] : [key])));
        }}
        items={value.map(({ key, publishName, publishLocation }) => ({
          key,
          label:
            folderPath(folders.tree, publishLocation)
              .map((folder) => folder.title)
              .join('/') || t('wulujing'),
          extra: (
            <Button
              type="text"
              size="small"
              icon={<DeleteOutlined />}
              aria-label={t('shanchulujing')}
              onClick={(event) => {
                event.stopPropagation(); // else it would open or close the panel
                // Remembers the number before the path leaves the list. If the preset path 1 is
                // removed before anything was added, the next one gets 2.
                lastKey.current = Math.max(lastKey.current, key);
                onChange?.(value.filter((path) => path.key !== key));
              }}
            />
          ),
          children: (
            <div className="yqt-publish-path">
              <Input
                aria-label={t('fabumingcheng')}
                placeholder={t('fabumingcheng')}
                maxLength={100}
                value={publishName}
                onChange={({ target }) => change(key, { publishName: target.value })}
              />
              <FolderChoice
                folders={folders}
                value={publishLocation}
                onChange={(folder) => change(key, { publishLocation: folder })}
              />
            </div>
          ),
        }))}
      />
      <Button type="dashed" block icon={<PlusOutlined />} onClick={add}>
        {t('tianjialujing')}
      </Button>
    </div>
  );
}
