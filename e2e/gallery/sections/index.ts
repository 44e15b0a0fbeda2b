import type { SectionFactory } from '../section';
import { buttons } from './buttons';
import { choices } from './choices';
import { dialogs } from './dialogs';
import { dropdowns } from './dropdowns';
import { inputs } from './inputs';
import { layout } from './layout';
import { popovers } from './popovers';
import { sliders } from './sliders';
import { tabs } from './tabs';

export const sections: SectionFactory[] = [
  buttons,
  inputs,
  choices,
  sliders,
  tabs,
  layout,
  popovers,
  dropdowns,
  dialogs,
];
