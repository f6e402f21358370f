/*
 * Puts a block editor workspace into the dialog and shows in it the declaration that the body's
 * data describes. The effect keeps that declaration in a ref; the large buttons add parts to it,
 * and OK turns it into the mutation that goes to body.onDone. The block itself holds the work in
 * progress, not React's state, so rebuilding the workspace would lose it. Declining just leaves,
 * without onDone.
 */
import { BlockEditorMyBlockWorkspaceController, getPathToMedia } from '@pelmora/blockeditor-component';
import { useEffect, useRef, useState } from 'react';
import { CONTRAST_THEME, chosenTheme } from '../../BlockEditor/Core/themeChoice';
import { i18n } from '../../i18n';
import { AnswerButtons } from '../AnswerButtons';
import { ButtonBase } from '../ButtonBase';
import type { BodyProps } from './bodyProps';
import { MyBlockPart } from './MyBlockPart';

type Controller = BlockEditorMyBlockWorkspaceController;
type Declaration = ReturnType<Controller['showDeclaration']>;

/** Makes a block of one's own: its words and inputs are added with the large buttons and named in the block itself. */
export default function MyBlockDialog({ body, finish, leave }: BodyProps<'myBlocks'>) {
  const place = useRef<HTMLDivElement>(null);
  const mutationRoot = useRef<Declaration>(undefined);
  const { data, rtl } = body;
  // Kept from the first render on. A theme that changed while the dialog is open would run the
  // effect again and build a new workspace.
  const [theme] = useState(chosenTheme);

  useEffect(() => {
    if (!place.current) return;
    const controller = new BlockEditorMyBlockWorkspaceController(getPathToMedia(), 1);
    controller.theme = theme;
    controller.injectBlockEditor(place.current, rtl);
    const declaration = controller.showDeclaration(data);
    mutationRoot.current = declaration;
    // The name is the first thing to type.
    const [name] = [...(declaration?.getFields() ?? [])].filter((field) => field.EDITABLE);
    name?.showEditor();
    // The ref is emptied before the workspace goes, so a late press on a button finds nothing to
    // add to.
    return () => {
      mutationRoot.current = undefined;
      controller.disposeWorkspace();
    };
  }, [data, rtl, theme]);

  const handleOK = () => {
    // Without a declaration onDone gets null.
    const mutation = mutationRoot.current?.mutationToDom(true) ?? null;
    finish(() => body.onDone(mutation));
  };
  // The functions read the ref when pressed, not when drawn: at the first render the effect has
  // not filled it yet.
  const parts = [
    { kind: 'number', label: 'Add a number', add: () => mutationRoot.current?.addNumberExternal() },
    { kind: 'boolean', label: 'Add true or false', add: () => mutationRoot.current?.addBooleanExternal() },
    { kind: 'label', label: 'Add words', add: () => mutationRoot.current?.addLabelExternal() },
  ] as const;

  return (
    <>
      <div ref={place} className="my_block_workspace" />
      <div className="my_block_parts">
        {parts.map(({ kind, label, add }) => (
          <ButtonBase
            key={kind}
            domClassName="my_block_part"
            svgComp={<MyBlockPart kind={kind} inContrast={theme === CONTRAST_THEME} />}
            iconSizeStyle="44px"
            label={i18n.t(label)}
            labelAsCaption
            eachPress
            onClickCallback={add}
          />
        ))}
      </div>
      <AnswerButtons isDefault label={i18n.t('OK')} onAccept={handleOK} onDecline={leave} />
    </>
  );
}
