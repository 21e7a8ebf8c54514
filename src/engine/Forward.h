// Declares the engine's classes that many headers only name. A change here compiles nearly everything again, so declare
// a class that few headers name where it is needed.
#pragma once

namespace game {

class Body;
class Button;
class Camera;
class Canvas;
class CanvasGroup;
class CircleCollider;
class ClipPlayer;
class Collider;
class Component;
class Entity;
class Fields;
class Font;
class FontFace;
class Graphic;
class GridLayout;
class Image;
class InputField;
class Json;
class LayoutGroup;
class Mask;
class Material;
class ParticleSystem;
class Puppet;
class PuppetData;
class PuppetEntry;
class Renderer;
class RichText;
struct SceneLoaded;
class ScrollView;
class Slider;
class Sprite;
class SpriteRenderer;
class Texture;
class Toggle;
class Tween;
class TweenSequence;

}  // namespace game
