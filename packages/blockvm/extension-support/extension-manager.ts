import type { Runtime } from '../engine/runtime';
import { log } from '../util/log';
import { maybeFormatMessage } from '../util/maybe-format-message';
import type { ServiceRegistry } from './service-registry';
import {
  type Extension,
  type ExtensionBlock,
  type ExtensionClass,
  type ExtensionInfo,
  type ExtensionMenu,
  type ExtensionRecord,
  type MenuItem,
  type PreparedBlock,
  type PreparedExtensionInfo,
  SEPARATOR,
} from './types';

/** Makes extensions and tells the runtime what their blocks do. Each is loaded once and stays. */
export class ExtensionManager {
  private nextExtensionWorker = 0;
  /** Name of the service that hosts each loaded extension, by the extension's id. */
  private readonly loadedExtensions = new Map<string, string>();
  private readonly builtInExtensions = new Map<string, ExtensionClass>();

  constructor(
    private readonly runtime: Runtime,
    private readonly services: ServiceRegistry,
  ) {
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
    this.builtInExtensions.set(id, await load());
    // Another caller may have waited for the same extension.
    if (!this.isExtensionLoaded(id)) this.loadExtensionIdSync(id);
  }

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
    this.services.setServiceSync(serviceName, extension);
    this.services.callSync('extensions', 'registerExtensionServiceSync', serviceName);
    return serviceName;
  }

  registerExtensionServiceSync(serviceName: string): void {
    const info = this.services.callSync(serviceName, 'getInfo') as ExtensionInfo;
    this.services.callSync(
      'runtime',
      'registerExtensionPrimitives',
      this.prepareExtensionInfo(serviceName, info),
    );
  }

  /** Asks each extension for its blocks again. One that fails does not keep the others from it. */
  async refreshBlocks(): Promise<void> {
    await Promise.all(
      [...this.loadedExtensions.values()].map(async (serviceName) => {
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
      try {
        blocks.push(block === SEPARATOR ? block : this.prepareBlockInfo(serviceName, block));
      } catch (error) {
        log.error(`Error processing block: ${error}, Block:\n${JSON.stringify(block)}`);
      }
    }
    return {
      id: info.id,
      name: maybeFormatMessage(info.name ?? info.id),
      blocks,
      menus: prepareMenus(info.menus ?? {}),
      targetTypes: info.targetTypes ?? [],
    };
  }

  /** Binds what runs the block to its extension. */
  private prepareBlockInfo(serviceName: string, { func, ...block }: ExtensionBlock): PreparedBlock {
    if (func === undefined) return block;
    const extension = this.services.services.get(serviceName) as Record<string, unknown> | undefined;
    const method = typeof func === 'string' ? extension?.[func] : func;
    if (typeof method !== 'function') throw new Error(`the extension has no method ${String(func)}`);
    return { ...block, func: method.bind(extension) };
  }
}

const isItemList = (menu: ExtensionMenu | readonly MenuItem[]): menu is readonly MenuItem[] =>
  Array.isArray(menu);

const prepareMenus = (menus: NonNullable<ExtensionInfo['menus']>): Record<string, ExtensionMenu> =>
  Object.fromEntries(
    Object.entries(menus).map(([name, menu]) => [name, isItemList(menu) ? { items: menu } : menu]),
  );
