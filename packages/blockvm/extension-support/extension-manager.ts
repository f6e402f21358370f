/*
 * Loads extensions, gives each a service name in the registry, and hands the runtime a prepared
 * form of what `getInfo` answers. Loading goes from the fetched class to an instance, then to a
 * registered service, and from there through the registry to the runtime. Preparing binds block
 * functions to their extension and brings menus into one form. Refreshing repeats the preparation
 * for extensions that are already loaded, under their existing service names.
 */
import type { Runtime } from '../engine/runtime';
import { log } from '../util/log';
import { maybeFormatMessage } from '../util/maybe-format-message';
import { toMenuPair } from './category';
import type { ServiceRegistry } from './service-registry';
import {
  BlockType,
  type Extension,
  type ExtensionBlock,
  type ExtensionClass,
  type ExtensionInfo,
  type ExtensionRecord,
  type MenuItem,
  type MenuPair,
  type PreparedBlock,
  type PreparedExtensionInfo,
  type PreparedMenu,
  SEPARATOR,
} from './types';

/** Makes extensions and tells the runtime what their blocks do. Each is loaded once and stays. */
export class ExtensionManager {
  /**
   * Only rises, so that service names stay distinct: the first could be 'extension_0_pen', the
   * next 'extension_1_music'.
   */
  private nextExtensionWorker = 0;
  /** Name of the service that hosts each loaded extension, by the extension's id. */
  private readonly loadedExtensions = new Map<string, string>();
  /**
   * Classes by extension id. `loadExtensionIdSync` can only make extensions whose class has been
   * put here.
   */
  private readonly builtInExtensions = new Map<string, ExtensionClass>();

  constructor(
    private readonly runtime: Runtime,
    private readonly services: ServiceRegistry,
  ) {
    // Has to happen before the first extension is loaded, since `registerInternalExtension`
    // reaches this object through the name 'extensions'.
    services.setServiceSync('extensions', this);
  }

  isExtensionLoaded(id: string): boolean {
    return this.loadedExtensions.has(id);
  }

  getExtension(id: string): Extension | undefined {
    return this.services.services.get(this.loadedExtensions.get(id) ?? '') as Extension | undefined;
  }

  /** Fetches and registers an extension unless it is there already. A failed attempt can be repeated. */
  async loadExtension({ id, load }: ExtensionRecord): Promise<void> {
    if (this.isExtensionLoaded(id)) return;
    // If `load` rejects, nothing has been stored yet, which is why a later call can start afresh.
    this.builtInExtensions.set(id, await load());
    // Another caller may have waited for the same extension.
    if (!this.isExtensionLoaded(id)) this.loadExtensionIdSync(id);
  }

  /**
   * An unknown or already loaded id only gives a warning. The id counts as loaded once
   * registration has returned, so an exception from the constructor or from `getInfo` leaves it
   * unloaded.
   */
  loadExtensionIdSync(id: string): void {
    const ExtensionType = this.builtInExtensions.get(id);
    if (!ExtensionType) log.warn(`Could not find extension ${id} in the built in extensions.`);
    else if (this.isExtensionLoaded(id)) {
      log.warn(`Rejecting attempt to load a second extension with ID ${id}`);
    } else this.loadedExtensions.set(id, this.registerInternalExtension(new ExtensionType(this.runtime)));
  }

  private registerInternalExtension(extension: Extension): string {
    const serviceName = `extension_${this.nextExtensionWorker}_${extension.getInfo().id}`;
    this.nextExtensionWorker += 1;
    // The service must be in the registry before the next call, which finds the extension by this
    // name.
    this.services.setServiceSync(serviceName, extension);
    this.services.callSync('extensions', 'registerExtensionServiceSync', serviceName);
    return serviceName;
  }

  /**
   * Preparation stands outside the `try`: an invalid id throws through to the caller of the load.
   * A failure in the runtime is only logged, and the extension still counts as loaded.
   */
  registerExtensionServiceSync(serviceName: string): void {
    const info = this.services.callSync(serviceName, 'getInfo') as ExtensionInfo;
    const prepared = this.prepareExtensionInfo(serviceName, info);
    try {
      this.services.callSync('runtime', 'registerExtensionPrimitives', prepared);
    } catch (error) {
      log.error(`Failed to register primitives for extension on service ${serviceName}:`, error);
    }
  }

  /** Asks each extension for its blocks again. One that fails does not keep the others from it. */
  async refreshBlocks(): Promise<void> {
    await Promise.all(
      [...this.loadedExtensions.values()].map(async (serviceName) => {
        // Caught for each extension separately, because `Promise.all` would reject at the first
        // failure without waiting for the others.
        try {
          const info = (await this.services.call(serviceName, 'getInfo')) as ExtensionInfo;
          const prepared = this.prepareExtensionInfo(serviceName, info);
          await this.services.call('runtime', 'refreshExtensionPrimitives', prepared);
        } catch (error) {
          log.error('Failed to refresh built-in extension primitives:', error);
        }
      }),
    );
  }

  prepareExtensionInfo(serviceName: string, info: ExtensionInfo): PreparedExtensionInfo {
    if (!/^[a-z\d]+$/i.test(info.id)) throw new Error('Invalid extension id');
    const blocks: (PreparedBlock | typeof SEPARATOR)[] = [];
    for (const block of info.blocks ?? []) {
      // A block that cannot be prepared is logged and left out, while the rest of the extension
      // stays usable.
      try {
        blocks.push(block === SEPARATOR ? block : this.prepareBlockInfo(serviceName, block));
      } catch (error) {
        const reason = error instanceof Error ? error.message : error;
        log.error(`Error processing block: ${reason}, Block:\n${JSON.stringify(block)}`);
      }
    }
    // The spread comes first so that the prepared members replace the raw ones of the same name.
    return {
      ...info,
      name: maybeFormatMessage(info.name ?? info.id),
      blocks,
      menus: this.prepareMenuInfo(serviceName, info.menus),
      targetTypes: info.targetTypes ?? [],
    };
  }

  /** Binds what runs the block to its extension. */
  private prepareBlockInfo(serviceName: string, { func, ...block }: ExtensionBlock): PreparedBlock {
    // A button's `func` is the name of an action, so it must not be looked up as a method of the
    // extension.
    if (block.blockType === BlockType.BUTTON) return { ...block, callbackKey: String(func) };
    if (func === undefined) return block;
    const extension = this.services.services.get(serviceName) as Record<string, unknown> | undefined;
    const method = typeof func === 'string' ? extension?.[func] : func;
    // Caught in `prepareExtensionInfo`, which then drops this block.
    if (typeof method !== 'function') throw new Error(`the extension has no method ${String(func)}`);
    // Without the binding, a method called on its own by the runtime would lose its `this`.
    return { ...block, func: method.bind(extension) };
  }

  private prepareMenuInfo(
    serviceName: string,
    menus: ExtensionInfo['menus'] = {},
  ): Record<string, PreparedMenu> {
    return Object.fromEntries(
      Object.entries(menus).map(([name, given]) => {
        // Brings the short form into the long one: ['a', 'b'] becomes { items: ['a', 'b'] }. The
        // `typeof` test has to come first, since `in` throws on a string.
        const { items, ...menu } = typeof given === 'object' && 'items' in given ? given : { items: given };
        const isDynamic = typeof items === 'string';
        return [
          name,
          { ...menu, items: isDynamic ? () => this.getExtensionMenuItems(serviceName, items) : items },
        ];
      }),
    );
  }

  private getExtensionMenuItems(serviceName: string, method: string): MenuPair[] {
    const items = this.services.callSync(
      serviceName,
      method,
      this.runtime.getEditingTarget()?.id,
    ) as MenuItem[];
    if (!items?.length) throw new Error(`Extension menu returned no items: ${method}`);
    // Items that are arrays pass as finished pairs; others are converted.
    return items.map((item) => (Array.isArray(item) ? (item as unknown as MenuPair) : toMenuPair(item)));
  }
}
