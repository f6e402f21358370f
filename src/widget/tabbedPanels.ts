/** Panels of which one tab is shown at a time, and that others turn to a tab by the panel's name. */
import { getLogger } from '../logger';
import { createStore } from '../store';

const log = getLogger('Tabs');

/** A tab's number, counted from 0. */
export interface TabController {
  changeTab(tabIndex: number): void;
}

/** The drawer is what a panel shows below its tabs. */
interface TabState<Index extends string> {
  tab: Record<Index, number>;
  /** Counted from 1: the open tab, when it was pressed once more. */
  activeTab?: number;
  drawerOpened: boolean;
  drawerOpening: boolean;
  iconToggle: boolean;
}

interface TabPanelOptions<Index extends string> {
  /** Counted from 1. */
  initialTab?: number;
  tabName?: string;
  canCollapse?: boolean;
  isMute?: string;
  onTabChange?(change: { activeTab?: number } & Record<Index, number>): void;
}

const noTab = -1;

/** A family of panels with a registry of its own. It has its own word for the number of the shown tab. */
export function createTabFamily<Index extends string>(index: Index, complain: 'info' | 'warn') {
  const shown = (tab: number) => ({ [index]: tab }) as Record<Index, number>;

  class TabControllerDispatcher {
    readonly controllers = new Map<string, TabController>();

    makeTabController = (): TabController => ({ changeTab() {} });

    /** The first panel of a name keeps it. */
    registerTab(panel: TabController, tabName: string): void {
      if (this.controllers.has(tabName)) {
        log[complain](`the tab name ${tabName} is already registered`);
        return;
      }
      const controller = this.makeTabController();
      controller.changeTab = (tabIndex) => panel.changeTab(tabIndex);
      this.controllers.set(tabName, controller);
      log.info(`the tab name ${tabName} was registered`);
    }
  }

  const tabControlllerDispatcher = new TabControllerDispatcher();
  let first: TabController | undefined;

  class TabbedPanelBase {
    readonly store;

    constructor(private readonly options: TabPanelOptions<Index> = {}) {
      const { initialTab = 0, tabName, isMute } = options;
      const state: TabState<Index> = {
        tab: shown(initialTab ? initialTab - 1 : noTab),
        drawerOpened: Boolean(initialTab),
        drawerOpening: false,
        iconToggle: isMute === 'true',
      };
      this.store = createStore(state);
      first ??= this;
      if (tabName) tabControlllerDispatcher.registerTab(this, tabName);
    }

    changeTab(tabIndex: number): void {
      const { tab, drawerOpened } = this.store.get();
      const isAgain = tabIndex === tab[index] && Boolean(this.options.canCollapse);
      const activeTab = isAgain ? tabIndex + 1 : undefined;
      this.options.onTabChange?.({ activeTab, ...shown(tabIndex) });
      this.store.set({ activeTab, tab: shown(tabIndex), drawerOpened: isAgain ? drawerOpened : true });
    }

    TransitionEnded(): void {
      if (this.store.get().tab[index] === noTab) this.store.set({ drawerOpened: false });
    }

    getIconPathForActiveTab(path?: string): string | undefined {
      const end = path?.lastIndexOf('.') ?? noTab;
      return path && `${path.slice(0, Math.max(end, 0))}_active${path.slice(Math.max(end, 0))}`;
    }
  }

  return {
    TabControllerDispatcher,
    tabControlllerDispatcher,
    TabbedPanelBase,
    /** Turns the first panel of the family, whoever that is. */
    TABCONTROL_UNSAFE: { changeTab: (tabIndex: number): void => first?.changeTab(tabIndex) },
  };
}
