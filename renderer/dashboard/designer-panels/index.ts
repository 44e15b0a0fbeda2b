/** The settings of widgets and pages: whoever lays them out gets all controls from here. */
import './controls';

export { editItems } from './editItems';
export { layOut } from './layOut';
