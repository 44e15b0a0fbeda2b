/** The widgets of the system: each file registers its own. */
import './plain';
