/** The widgets of the system: each file registers its own. */
import './containers/Divider';
import './containers/Group';
import './containers/Panel';
import './containers/Unmatched';
import './lists/CardList';
import './lists/DrawerList';
import './lists/RowList';
import './lists/TableList';
import './lists/TabList';
import './plain';
