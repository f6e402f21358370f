/** Moves a project from one generation of the Mibo controller to the other, with the user's consent. */
import { GyroTypes, RCSettings, RerozIonfigManager } from '@pelmora/robot-config';
import { appState, type TargetGeneration } from '../AppInfo';
import { generationBlocksPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { settings } from '../settings';
import type { TextKey } from '../textKeys';
import { projectManager } from './ProjectManager';

const log = getLogger('CompatibilityManager');

/** As many start hats as the first generation runs. */
const mostStartHats = 3;

/** Simulator robots with playgrounds and blocks of their own: a program for another robot means nothing to them. */
const newProjectModels = /^(lumoraDibbit|lumoraPello|dustrun|rir24|minster\d+|halvard\d+|rendal\d+)$/;

const isBlocks = () => appState.getAppState().mode === 'Blocks';
/**
 * More than 0 means that one such block is enough. While no block editor is connected the answer
 * is false.
 */
const hasEnabled = (type: string) =>
  generationBlocksPort.current?.hasMultipleOfBlock(type, 0, false) ?? false;
/**
 * With a limit of 3, the fourth start hat is the first that makes this true.
 */
const hasTooManyHats = () =>
  generationBlocksPort.current?.hasMultipleWhenStarteds(mostStartHats, false) ?? false;
const devices = (deviceClass: string) =>
  RerozIonfigManager.currentConfiguration.filter(({ deviceType }) => deviceType.class === deviceClass);
/**
 * Settings are text, and the text 'false' would count as true by itself. So undefined, '' and
 * 'false' are off, while a value such as 'Motor1' is on.
 */
const isOn = (value: string | undefined) => Boolean(value) && value !== 'false';

/**
 * Resolves to true for 'continue' alone; whatever else the dialog answers counts as a refusal.
 */
const askToConvert = (changes: string[]): Promise<boolean> =>
  new Promise((resolve) => {
    const message = [...changes, i18n.t('Compatibility - Go on')].join(' ');
    MODALCONTROL.showGenConversion(
      changes.length > 0 ? message : i18n.t('Compatibility - Conversion'),
      settings.knowledgeBase,
      (answer) => resolve(answer === 'continue'),
    );
  });

export class CompatibilityManager {
  /**
   * Both flags are set by conversionNeeded and read later by announce and onSwitchVariant. They
   * describe the project as it was at the last conversionNeeded call, not as it is now.
   */
  changingBrainEventButtons = false;
  changingBrainSensingButtons = false;

  hasBrainButtonBlock = (): boolean => hasEnabled('mibo_events_when_brain_button');
  hasBrainButtonSensingBlock = (): boolean => hasEnabled('mibo_sensing_brain_button_pressed');
  hasBaseGyroConfigured = (): boolean => devices('gyro').length > 0;
  hasDrivetrainWithGyroConfigured = (): boolean =>
    devices('smartdrive').some(({ setting }) => setting.gyroType === GyroTypes.smart);

  /**
   * The integrated gyro and the controller buttons count whichever way the switch goes; only the
   * smart gyro depends on convertTo, because it matters to Second alone.
   */
  hasDrivetrainOrControllerConfigured(convertTo: TargetGeneration): boolean {
    return (
      devices('smartdrive').some(({ setting }) => setting.gyroType === GyroTypes.integrated) ||
      devices('controller').some(({ setting }) => isOn(setting.l3r3)) ||
      (convertTo === 'Second' && this.hasDrivetrainWithGyroConfigured())
    );
  }

  /**
   * Besides answering, this refreshes the two brain button flags. They are set ahead of the ||
   * chain because the chain stops at its first true part, and a flag set inside it could keep an
   * old value.
   */
  conversionNeeded(convertTo: TargetGeneration): boolean {
    this.changingBrainEventButtons = isBlocks() && this.hasBrainButtonBlock();
    this.changingBrainSensingButtons = isBlocks() && this.hasBrainButtonSensingBlock();
    const hasNewerBlocks = () =>
      isBlocks() && convertTo === 'First' && Boolean(generationBlocksPort.current?.hasMiboGen2Blocks());
    return (
      (isBlocks() && hasTooManyHats()) ||
      this.hasDrivetrainOrControllerConfigured(convertTo) ||
      hasNewerBlocks() ||
      RerozIonfigManager.devicesUnknownTo(convertTo).length > 0 ||
      this.changingBrainEventButtons ||
      this.changingBrainSensingButtons
    );
  }

  /** What the switch will do to the project, in sentences. */
  private announce(to: TargetGeneration): string[] {
    // Relies on the flags of a conversionNeeded call made just before. The sentences appear in the
    // order of the table below.
    const isFirst = to === 'First';
    const names = RerozIonfigManager.devicesUnknownTo(to).map(({ name }) => name);
    // A function, so that the block editor is asked only for a block project that goes to First.
    const losesBlocks = () => hasTooManyHats() || generationBlocksPort.current?.hasMiboGen2Blocks();
    const changes: [applies: unknown, key: string][] = [
      [names.length > 0, 'Will delete'],
      [
        isFirst && devices('smartdrive').some(({ setting }) => setting.gyroType === GyroTypes.integrated),
        'Will lose sensor',
      ],
      [isFirst && devices('controller').some(({ setting }) => isOn(setting.l3r3)), 'Will lose buttons'],
      [isFirst && isBlocks() && losesBlocks(), 'Will disable'],
      [!isFirst && this.hasDrivetrainWithGyroConfigured(), 'Will offer sensor'],
      [this.changingBrainEventButtons || this.changingBrainSensingButtons, 'Will swap buttons'],
    ];
    // A row that does not apply becomes an empty list, which flatMap drops. Each text is offered
    // the device names, joined by commas.
    return changes.flatMap(([applies, key]) =>
      applies ? i18n.t(`Compatibility - ${key}`, { names: names.join(', ') }) : [],
    );
  }

  /** The generation stays as it is when the user cancels. */
  async onSwitchVariant(
    fromGeneration: TargetGeneration,
    toGeneration: TargetGeneration,
    source: string,
  ): Promise<void> {
    if (fromGeneration === toGeneration) return;
    // Worked out before anything is changed, since the later steps alter the state that it reads.
    const isNeeded = this.conversionNeeded(toGeneration);
    // Only a switch by the user is put to a question. From another source the conversion goes
    // ahead without one, but its changes are still reported below.
    if (isNeeded && source === 'user' && !(await askToConvert(this.announce(toGeneration)))) return;
    log.info('the controller generation changes to', toGeneration);
    // Has to come before showGyroUpdate, which reads the new generation back from the app state.
    await appState.setAppState({ targetGen: toGeneration });
    RCSettings.TARGET_GENERATION = toGeneration;
    // A switch that needs no conversion ends here, with the new generation set but without marking
    // the project dirty.
    if (!isNeeded) return;
    const messages: TextKey[] = [];
    if (toGeneration === 'Second') {
      // Awaited because the user's choice may add a message, and the messages are shown further
      // down.
      if (this.hasDrivetrainWithGyroConfigured()) await this.showGyroUpdate(messages);
    } else {
      this.convertToFirst(messages);
    }
    // These blocks store the same words on both generations; the editor makes them anew with the other arrows.
    if (this.changingBrainEventButtons || this.changingBrainSensingButtons)
      messages.push('Compatibility - Brain Buttons');
    // The project becomes dirty even when there is no message, for example when the user declines
    // the gyro replacement.
    if (messages.length > 0) MODALCONTROL.showVersionConversionChanges(messages, 'Compatibility - Changes');
    projectManager.makeDirty();
  }

  private convertToFirst(messages: TextKey[]): void {
    // Asked before onTargetGenerationChange adapts the configuration, so that the message reflects
    // the devices the project had until then.
    if (RerozIonfigManager.devicesUnknownTo('First').length > 0)
      messages.push('Compatibility - Devices Removed');
    const changed = RerozIonfigManager.onTargetGenerationChange('First', false);
    if (changed.drivetrain) messages.push('Compatibility - Remove Sensor');
    if (changed.controller) messages.push('Compatibility - Controller Buttons');
    // A text project has no blocks to disable, so it gets the device messages at most.
    if (!isBlocks()) return;
    const blocks = generationBlocksPort.current;
    // The two kinds of blocks are handled separately, so one switch can report both. Without a
    // connected editor neither is reported.
    if (blocks?.disableMiboGen2Blocks('First')) messages.push('Compatibility - Blocks Disabled');
    if (blocks?.disableWhenStarteds('First')) messages.push('Compatibility - Start Blocks Disabled');
  }

  /**
   * Adds to the caller's list instead of returning a message. If the user declines, the
   * configuration and the list stay as they are.
   */
  async showGyroUpdate(conversionMessages: string[]): Promise<void> {
    const useInertial = await new Promise<boolean>((resolve) => {
      MODALCONTROL.showGyroConversionOptions(resolve);
    });
    if (!useInertial) return;
    const { targetGen } = appState.getAppState();
    const { drivetrain } = RerozIonfigManager.onTargetGenerationChange(targetGen, true);
    if (drivetrain) conversionMessages.push('Compatibility - Replace Gyro');
  }

  /**
   * Going to or from a listed model needs a new project: from 'rir24' to no listed model is true,
   * from 'rir24' to 'rir24' is false, and so is a change between two unlisted ones. The pattern
   * covers the whole name, so 'minster' without digits is not listed. An unset model counts as ''.
   */
  pgModelChangeNeedsNewProject(next: string): boolean {
    const current = appState.getAppState().robotModel ?? '';
    return next !== current && (newProjectModels.test(current) || newProjectModels.test(next));
  }
}

export const compatibilityManager = new CompatibilityManager();
