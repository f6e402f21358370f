import { mainPanelStore } from '../controls/panels';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ToolBoxCollapseButton } from '../widget/smallButtons';

/** Gives the palette's room to the program. The blocks of a group then come out only while it is pressed. */
export function PaletteButton() {
  const { isToolboxCollapsed } = useStore(mainPanelStore);
  return (
    <ToolBoxCollapseButton
      collapse={isToolboxCollapsed}
      spokenLabel={i18n.t(isToolboxCollapsed ? 'Show the palette' : 'Hide the palette')}
      togglePaneHandler={() => mainPanelStore.set({ isToolboxCollapsed: !isToolboxCollapsed })}
    />
  );
}
