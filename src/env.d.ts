interface ImportMetaEnv {
  /** The product line of this build, one of tools/lines.mjs; absent in a development configuration without a line. */
  readonly VITE_PRODUCT_LINE?: string;
  /** What the build is called, where not as the line. */
  readonly VITE_PRODUCT_NAME?: string;
  /** "1" while `npm start` serves the page with a demo robot. */
  readonly VITE_DEMO_ROBOT?: string;
}
