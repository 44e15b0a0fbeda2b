import { displayLanguage, displayText } from '../../widgets/base/texts';
import { t } from '../../widgets/panel-cascader/config';

/** A region of the list that the maps read too, with the regions that it is made of. */
export interface Region {
  adcode: string;
  name: string;
  name_en?: string;
  districts?: Region[];
}

/** `name`: what records and outlines call a region, in whatever language its label is. */
export type RegionOption = { value: string; label: string; name?: string; children?: RegionOption[] };

/** Whether the choice begins with the provinces or with the countries. */
export type RegionType = 'province' | 'country';

const CHINA_CODE = '100000';

const toOption = ({ adcode, name, name_en, districts }: Region): RegionOption => ({
  value: adcode || name,
  label: (displayLanguage() === 'en' && name_en) || name,
  name,
  ...(districts && { children: districts.map(toOption) }),
});

/** Puts an entry that stands for all regions in front of every level that has none. */
export function addAllOption(options: RegionOption[], level = 0): RegionOption[] {
  for (const { children } of options) if (children) addAllOption(children, level + 1);
  if (options.some(({ label }) => label.includes(displayText('全部')))) return options;
  const label = level === 0 ? t('quanbusheng') : level === 1 ? t('quanbushi') : t('quanbuqu');
  options.unshift({ value: `custom${level}`, label });
  return options;
}

export function buildRegionData(regions: readonly Region[], type: RegionType): RegionOption[] {
  const provinces = addAllOption(regions.map(toOption));
  if (type === 'province') return provinces;
  return [
    { value: 'custom0', label: t('quanbuguojia') },
    { value: CHINA_CODE, label: t('zhongguo'), children: provinces },
  ];
}

const isRegion = ({ value, label, name }: RegionOption, saved: string) => [value, label, name].includes(saved);

/**
 * The way down to the last of the saved regions, and on to "all" of it where it has parts. "All cities" is there in every
 * province: the others that were saved tell which one is meant, as far as they are there. Older records have names.
 */
export function pathTo(options: readonly RegionOption[], saved: readonly string[]): string[] {
  const paths: RegionOption[][] = [];
  const walk = (level: readonly RegionOption[], above: readonly RegionOption[]) => {
    for (const option of level) {
      const path = [...above, option];
      if (isRegion(option, saved.at(-1)!)) paths.push(path);
      if (option.children) walk(option.children, path);
    }
  };
  walk(options, []);
  const isMeant = (path: readonly RegionOption[]) => saved.every((one) => path.some((option) => isRegion(option, one)));
  const found = paths.find(isMeant) ?? paths[0] ?? [];
  while (found.at(-1)?.children?.[0]) found.push(found.at(-1)!.children![0]!);
  return found.map(({ value }) => value);
}
