/** The robot runs the script of each hat on its own; a program may hold this many of a kind. */
export const mostOfLimitedEvent = 50;

/** The hats of all product lines, such as "dibbit_events_when_button" or "kelda_event_optical_detect_object". */
export const limitedEvents = /_when_|^[a-z]+_events?_(?!broadcast)/;
