import { type MouseEvent, useEffect, useRef, useState } from "react";
import type { GrabbedFrame } from "../../media/frame-of.ts";
import { addressOf, drawPart, type FaceBox, type Point, spanned, withRoom } from "./face-box.ts";
import styles from "./face-swap.module.css";

export interface FaceDrawingProps {
  /** What assistive tools call the frame. */
  label: string;
  frame: GrabbedFrame;
  box: FaceBox | null;
  onDraw: (box: FaceBox | null) => void;
  /** While there is no box. */
  hint: string;
  /** Above the box. */
  caption?: string;
}

/** A frame on which a face is framed with the pointer. */
export function FaceDrawing({ label, frame, box, onDraw, hint, caption }: FaceDrawingProps) {
  const { width, height } = frame;
  const [drag, setDrag] = useState<{ from: Point; to: Point } | null>(null);
  const shown = drag ? spanned(drag.from, drag.to) : box;

  /** The picture stands in the middle of its place, so the browser itself knows best which pixel is meant. */
  function pointAt({ currentTarget, clientX, clientY }: MouseEvent<SVGSVGElement>): Point {
    const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(currentTarget.getScreenCTM()!.inverse());
    return { x: Math.min(Math.max(x, 0), width), y: Math.min(Math.max(y, 0), height) };
  }
  function letGo(event: MouseEvent<SVGSVGElement>): void {
    if (!drag) return;
    const drawn = spanned(drag.from, pointAt(event));
    if (drawn.w > 10 && drawn.h > 10) onDraw(drawn);
    setDrag(null);
  }

  return (
    <>
      <svg
        role="img"
        aria-label={label}
        className={styles.drawing}
        viewBox={`0 0 ${width} ${height}`}
        onMouseDown={(event) => {
          const at = pointAt(event);
          onDraw(null);
          setDrag({ from: at, to: at });
        }}
        onMouseMove={(event) => drag && setDrag({ ...drag, to: pointAt(event) })}
        onMouseUp={letGo}
        onMouseLeave={letGo}
      >
        <image href={addressOf(frame)} width={width} height={height} />
        {shown && (
          <rect
            x={shown.x}
            y={shown.y}
            width={shown.w}
            height={shown.h}
            data-drawn={drag ? undefined : ""}
            strokeWidth={width * (drag ? 0.002 : 0.004)}
            strokeDasharray={drag ? `${width * 0.015} ${width * 0.008}` : undefined}
          />
        )}
        {box && caption && (
          <text
            x={box.x + box.w / 2}
            y={Math.max(box.y - 10, height * 0.04)}
            fontSize={height * 0.05}
            textAnchor="middle"
          >
            {caption}
          </text>
        )}
      </svg>
      {!shown && <p className={styles.hint}>{hint}</p>}
    </>
  );
}

/** The face that was framed. */
export function FaceBoxThumbnail({ frame, box }: { frame: GrabbedFrame; box: FaceBox }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    void drawPart(canvas.current!, frame, withRoom(box, 0.12, frame));
  }, [frame, box]);
  return <canvas ref={canvas} width={40} height={40} className={styles.face} />;
}
