/** A host can't ask for the rows of a widget, whatever the server does. Readers see why in the place of the widget. */
export class CannotAsk extends Error {}
