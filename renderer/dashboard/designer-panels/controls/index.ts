import { registerControls } from '../registry';
import { plainControls } from './plain';

registerControls(plainControls);
