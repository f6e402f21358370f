/*
 * Draws a red stop button while the toolbar's store says that a program is playing, and hands a
 * press on to the toolbar's control.
 */
import { ROBOT_TOOLBAR_CONTROL, robotToolbarStore } from '../controls/toolbar';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ActionButton, ActionButtonColors } from './ActionButton';

/** For whatever covers the toolbar: the robot may still be driving. */
export function StopButton({ domClassName }: { domClassName: string }) {
  const { isPlaying } = useStore(robotToolbarStore);
  // When nothing plays this is false, which React draws as nothing.
  return (
    isPlaying && (
      <ActionButton
        domClassName={domClassName}
        color={ActionButtonColors.red}
        icon="stop"
        label={i18n.t('Stop')}
        onClickCallback={() => ROBOT_TOOLBAR_CONTROL.stopProject()}
      />
    )
  );
}
