const ignore = () => {};

/** The highlighter of a workspace without a view: there is nothing to light up. */
export const highlighter = {
  start: ignore,
  reset: ignore,
  activeHighlight: ignore,
  nextHighlight: ignore,
  unhighlight: ignore,
};
