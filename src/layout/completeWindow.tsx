import type { ComponentType } from 'react';
import { I18nProvider } from 'react-aria-components/I18nProvider';
import { i18n } from '../i18n';
import { ConsoleDock } from './ConsoleDock';
import { NextStepHint } from './NextStepHint';
import { Overlays } from './Overlays';
import { RightPanel } from './RightPanel';
import { RobotPanel } from './robot/RobotPanel';
import { TopMenu } from './TopMenu';
import { windowPartsStore } from './windowParts';

/** Menus and pop-ups sort, format and open as the page's language has it. */
const localized =
  <Props extends object>(Part: ComponentType<Props>) =>
  (props: Props) => (
    <I18nProvider locale={i18n.language}>
      <Part {...props} />
    </I18nProvider>
  );

/** Puts the parts around the program into the window. */
export function completeWindow(): void {
  windowPartsStore.set({
    TopMenu: localized(TopMenu),
    RobotPanel: localized(RobotPanel),
    NextStepHint,
    ConsoleDock,
    RightPanel: localized(RightPanel),
    Overlays: localized(Overlays),
  });
}
