/** The side panel's part on a robot's own camera: what the project has taught it, and the way to the utility. */
import { ConfigSummary } from '@pelmora/robot-config/AIVisionUtility/views';
import { type ReactNode, useEffect, useReducer } from 'react';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { openVisionSettings, projectVisionSettings, type TagSwitch } from './openVisionSettings';
import './vision.css';

/**
 * `robot` is only handed on to the utility, which can also be opened without one. The children
 * stand between the heading and the summary.
 */
export function AIVisionSettings({ robot, children }: { robot?: TagSwitch; children?: ReactNode }) {
  // The count itself is never read. It differs after each call, which makes React render again and
  // read the project's settings afresh.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => GlobalEventSystem.subscribe('ProjectData.AIVisionConfigUpdate', redraw), []);
  // Another project brings other settings without a config update of its own having to be fired.
  // The effect returns what subscribe gives, which ends the listening on unmount.
  useEffect(() => GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', () => redraw()), []);
  return (
    <section className="vision_panel" aria-label={i18n.t('vision.title')}>
      <header>
        <h3>{i18n.t('vision.title')}</h3>
        <ActionButton
          label={i18n.t('Configure')}
          color={ActionButtonColors.blue}
          onClickCallback={() => void openVisionSettings(robot)}
        />
      </header>
      {children}
      <ConfigSummary settings={projectVisionSettings()} />
    </section>
  );
}
