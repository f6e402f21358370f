/** The page element that the root view is drawn into. */
export const appRootId = 'app';
export const appRoot = globalThis.document?.getElementById(appRootId) ?? null;
