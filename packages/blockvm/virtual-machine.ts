import { Runtime } from './engine/runtime';
import type { Target } from './engine/target';
import { ExtensionManager } from './extension-support/extension-manager';
import { ServiceRegistry } from './extension-support/service-registry';
import type { ExtensionRecord } from './extension-support/types';
import { spriteOf } from './sprites/sprite-of';

const needsStage = (target: Target): boolean =>
  !!spriteOf(target) || target.blocks.hasOpcodeLike(/^(looks|motion|sensing|sound)_/);

/** The block machine as its owner sees it: install a program, start it, stop it. */
export class VirtualMachine {
  private readonly services = new ServiceRegistry();
  readonly runtime = new Runtime(this.services);
  readonly extensionManager = new ExtensionManager(this.runtime, this.services);
  private hasStagePackages = false;

  /** Starts the scripts that begin with the program. */
  projectStart(): void {
    this.runtime.projectStart();
  }

  /** Ends every script at once. */
  stopAll(): void {
    this.runtime.stopAll();
  }

  /** Takes the program out. */
  clear(): void {
    this.runtime.dispose();
  }

  private async loadStagePackages(): Promise<void> {
    const { stagePackages } = await import('./blocks/stage');
    if (!this.hasStagePackages) this.runtime.registerBlockPackages(stagePackages(this.runtime));
    this.hasStagePackages = true;
  }

  /** Puts a program in. Fails when the extension that its blocks need cannot be loaded. */
  async installTargets(
    targets: readonly Target[],
    extension: ExtensionRecord,
    wholeProject: boolean,
  ): Promise<void> {
    await this.extensionManager.loadExtension(extension);
    if (targets.some(needsStage)) await this.loadStagePackages();
    const { runtime } = this;
    const replaced = wholeProject ? runtime.targets.filter((target) => !targets.includes(target)) : [];
    for (const target of replaced) runtime.disposeTarget(target);
    for (const target of targets) runtime.addTarget(target);
    if (!wholeProject) for (const target of targets) target.fixUpVariableReferences();
    runtime.setEditingTarget(targets.at(-1));
  }
}
