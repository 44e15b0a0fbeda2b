import type { SectionFactory } from '../section';
import { buttons } from './buttons';

export const sections: SectionFactory[] = [buttons];
